// Exports the pieces on the board for the other devices in a room, and applies the pieces received from them.
// The replay of a move may have ended differently from the original, so applying a board also creates and
// removes pieces.
#pragma once

#include <vector>

#include "multiplayer/records/record_bodies.h"

class BattleScene;

namespace Battle {

// Returns the data of all pieces in the order of the physics world, followed by an empty element. Also rounds
// the positions and velocities on this device, so that they match the exported values.
std::vector<bcd::SyncUnitDescriptor> exportPieces(BattleScene& scene);
// Applies the pieces that another device has sent. Set `isOpening` while the opening animation of the round
// is playing, because that animation shows the boss and the damaged walls.
void applyPieces(BattleScene& scene, const std::vector<bcd::SyncUnitDescriptor>& board, bool isOpening);

}  // namespace Battle
