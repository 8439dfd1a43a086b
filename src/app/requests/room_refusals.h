// The server's error codes for players who can't enter a room or have been removed from it, with the message
// for each. Used by the deck selection, the room search and the waiting room.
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

// Returns the message for a refusal. For any other code, returns the message for a connection error.
std::string textOf(int refusal);

}  // namespace rooms
