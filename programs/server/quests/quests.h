// Quests: what a player has cleared, his tickets, his battles and the records that they leave.
#pragma once

#include "server/frame/domain.h"

namespace server::quests {

Domain domain();

extern const std::vector<Route> kChallengeRoutes, kBattleRoutes;

}  // namespace server::quests
