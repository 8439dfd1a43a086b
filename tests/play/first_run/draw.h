// Helpers for the part of the first run in which the player draws a unit from the gacha.
#pragma once

#include "first_run.h"

namespace play {

inline constexpr const char* kGacha = "GachaScene";

// Follows the guide on the gacha screen until the first draw has been confirmed.
void confirmFirstDraw(Player& player);
// Watches the draw animation, and taps through the guide's speeches until the nickname screen is shown.
void watchFirstDraw(Player& player);

inline void makeFirstDraw(Player& player) {
    confirmFirstDraw(player);
    watchFirstDraw(player);
}

}  // namespace play
