// The steps of a new player through the practice and the tutorial battle, by real touches.
#pragma once

#include "first_run.h"

namespace first_run {

// ---- The practice

inline constexpr const char *kStartButton = "tutorial_game_start_buttan.png",
                            *kOnceMoreButton = "tutorial_game_1more_buttan.png",
                            *kNextButton = "tutorial_game_next_buttan.png";

// One flick towards the ring, with a tap inside it or far too early. Ends on the page that tells how it went.
void flickAtRing(Player& player, bool hits);
// From its start page to the registration, with the one try that nobody is spared.
void passPractice(Player& player);

// ---- The tutorial battle

// One who knows nothing but what the guide says and the hands show.
struct Pupil {
    float aimError = 0;  // degrees by which his flicks miss the hand's way
    int reaction = 20;   // steps of a move after which he taps by himself
};

inline constexpr int kTheEnd = 0;
// Until the script waits for him at that step, or the battle is left. Gives the steps at which it has waited.
std::vector<int> followTheGuide(Player& player, int untilStep = kTheEnd, Pupil pupil = {});
// Degrees: 0 to the right, 90 up the board. No tap follows.
void flickLeader(Player& player, float degrees);
// From the battle's start until home.
void winTutorialBattle(Player& player);

}  // namespace first_run
