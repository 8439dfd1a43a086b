// Updates the header after the server may have changed the player's premium points without the game's
// knowledge, for example after a delayed purchase or an interrupted payment.
#pragma once

// Requests the player's balance of premium points and shows it in the header. Retries after a few seconds if
// the connection fails. Call this on the GL thread.
void refreshPremiumPoints();
