// Notes in a member's game how the board stands at the two moments at which all must agree: when an action's
// board is told or taken, and when the next action is about to begin.
#pragma once

#include <map>
#include <string>

#include "play/player.h"

namespace play {

// "round 1, action 3 ends" and the like, to the board at that moment.
using BoardHistory = std::map<std::string, std::string>;

// From now on; what was noted before is forgotten.
void startRecordingBoards(Player& member);
BoardHistory boardHistoryOf(Player& member);

}  // namespace play
