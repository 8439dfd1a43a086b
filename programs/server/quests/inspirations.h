// What a unit may learn in a battle: the next level of a move that it has, a move derived from one, or a new
// one. The game rolls the chances and reports the identifiers of those that sparked.
#pragma once

#include "server/frame/world.h"
#include "server/quests/dice.h"

namespace server::quests {

// A fighter's "active_skill_inspirations", from his row of `units`: what may spark in this battle.
Json::Array inspirationsOf(World& world, const Json& unit, Dice& dice);
// One of these: a move that the unit does not know.
Json newMove(World& world, Id skill, std::int64_t perMille);
// One of them has sparked, and the battle was won.
void learn(World& world, Id player, Id unit, const Json& inspiration);

}  // namespace server::quests
