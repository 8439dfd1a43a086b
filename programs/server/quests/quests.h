// Quests, and the player's progress, tickets, battles and records.
#pragma once

#include "server/frame/domain.h"

namespace server::quests {

Domain domain();

extern const std::vector<Route> kChallengeRoutes, kBattleRoutes;

}  // namespace server::quests
