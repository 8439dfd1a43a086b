// A recorder for the board in a member's game. It records the board at the two moments when all members must
// agree: when the board is sent or applied after an action, and just before the next action.
#pragma once

#include <map>
#include <string>

#include "play/player.h"

namespace play {

// The board at each recorded moment, keyed by a name such as "round 1, action 3 ends".
using BoardHistory = std::map<std::string, std::string>;

// Starts recording and discards all earlier records.
void startRecordingBoards(Player& member);
BoardHistory boardHistoryOf(Player& member);

}  // namespace play
