// The pieces of a board as the devices of a room tell them to each other. A replay may have gone another way
// than the move itself, so who takes a board makes, changes and removes whatever differs.
#pragma once

#include <vector>

#include "multiplayer/records/record_bodies.h"

class BattleScene;

namespace Battle {

// In the world's order, and an empty one behind them. The bodies are rounded to what is told.
std::vector<bcd::SyncUnitDescriptor> exportPieces(BattleScene& scene);
// `isOpening`: the round's opening still plays, and has the boss and the worn walls to show.
void applyPieces(BattleScene& scene, const std::vector<bcd::SyncUnitDescriptor>& board, bool isOpening);

}  // namespace Battle
