// Updates the header after premium points have been credited in the background, for example for a delayed
// purchase.
#pragma once

// Requests the player's balance of premium points and shows it in the header. Retries after a few seconds if
// the connection fails. Call this on the GL thread.
void refreshPremiumPoints();
