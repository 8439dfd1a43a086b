// A new player's way, step by step and by real taps. Each step begins where the one before it ends.
#pragma once

#include "play/title/title.h"

namespace first_run {

using namespace title;

inline constexpr const char *kPractice = "BattleSmashPracticeScene", *kLeaderChoice = "ZQTutorialScene",
                            *kScriptedBattle = "BattleTutorialScene", *kNickname = "ZQTutorialUserNameScene";

// ---- The guide
// Waits for the speech that begins with that text, and for the time in which he ignores taps.
void awaitSpeech(Player& player, int text, Line line = Line::current());
// The same for each, and a tap after each.
void tapThroughSpeeches(Player& player, const std::vector<int>& texts, Line line = Line::current());
// What he leaves bright; empty when all is dark.
engine::Rect spotlight(Player& player);
// Expects the spotlight on the control, edge by edge, and taps into it.
void tapInSpotlight(Player& player, const Target& control);

// ---- The steps
void enterAsGuest(Player& player);  // from the title to the opening
void startStory(Player& player);    // until the story can be skipped
void watchStory(Player& player);    // the whole opening, to the practice
void skipStory(Player& player);
// "fire", "water" or "wind". Ends with the yes.
void chooseLeader(Player& player, const std::string& element);
// From home, after the scripted battle.
void followGuideToGacha(Player& player);
// Ends with the OK.
void enterName(Player& player, const std::string& name);
// From home with its hint, over the guided screens and the advice, into the first quest's battle.
void followGuideIntoBattle(Player& player);

}  // namespace first_run
