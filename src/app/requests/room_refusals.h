// Why the server keeps a player out of a room or sends him out of it, and the words for that: of the deck
// choice, the search and the waiting room alike.
#pragma once

#include <string>

namespace rooms {

enum Refusal : int {
    kHostHasLeft = 13001,
    kTooFewMembers,
    kDisbanded,
    kWrongNumber,
    kRecruitingIsOver,
    kBadPosition,
    kNoSuchRoom,
    kUnitBoxFull,
    kSkillBoxFull,
    kNoSuchQuest,
};

inline constexpr int kRoomText = 10, kErrorText = 202, kLeavingText = 1100;

// That of a connection error for any other code.
std::string textOf(int refusal);

}  // namespace rooms
