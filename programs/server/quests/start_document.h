// Functions that build the parts of the start document, from which the game creates a battle: floors,
// enemies, drops and fighters. Single play, the tutorial and rooms each combine these parts differently.
#pragma once

#include "server/frame/call.h"
#include "server/quests/dice.h"

namespace server::quests {

// Returns a quest's row in content/server/quests.table or special_quests.table.
const Json& planOf(World& world, Id quest);

// Returns the floors of a plan in the format of "battles" in the start document. The enemies don't hold any
// drops yet.
Json::Array floorsOf(const Call& call, const Json& plan);
// Decides at random what is dropped, and assigns each drop to a different enemy. Returns the drops, which the
// player gets after a victory: [{content_type, content_id, kind, rarity}]. The first victory always yields at
// least one drop, so that the rewards page isn't empty.
Json::Array assignDrops(World& world, const Json& plan, Json::Array& floors, Dice& dice, bool isFirstVictory);

// Returns the drop for a card. In the game, such a drop is called a soul.
Json cardDropOf(World& world, const Json& card);
// Picks one of the plan's drops at random as a bonus, weighted by drop chance. Returns null if the plan has
// no drops.
Json drawBonusDrop(World& world, const Json& plan, Dice& dice);

// Converts a row of `units` to an entry of "deck"."cards" with an empty list of inspirations.
Json fighterOf(const Call& call, const Json& unit);

}  // namespace server::quests
