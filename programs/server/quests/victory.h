// What a won battle brings a player: experience, coins, what dropped, bonuses, the moves that sparked, and
// points in the place where he stands.
#pragma once

#include "server/quests/battle_report.h"

namespace server::quests {

// Pays it all, and tells it as the result's pages show it. The challenge is a row of `challenges`.
Json grantVictoryRewards(World& world, Id player, const Json& challenge, const BattleReport& report);

}  // namespace server::quests
