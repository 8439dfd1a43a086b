// The first run's step through the gacha.
#pragma once

#include "first_run.h"

namespace first_run {

inline constexpr const char* kGacha = "GachaScene";

// From the gacha's screen, under the guide. Ends with the yes.
void askForFirstDraw(Player& player);
// The effect, the unit and the guide's words about it, to the nickname.
void watchFirstDraw(Player& player);

inline void makeFirstDraw(Player& player) {
    askForFirstDraw(player);
    watchFirstDraw(player);
}

}  // namespace first_run
