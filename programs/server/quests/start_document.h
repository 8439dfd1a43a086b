// The parts of the document from which the game builds a battle: its floors with their enemies and what these
// hold, and the units that fight. Single play, tutorial and rooms each put them together in their own way.
#pragma once

#include "server/frame/call.h"
#include "server/quests/dice.h"

namespace server::quests {

// A quest's row of content/server/quests.table or special_quests.table.
const Json& planOf(World& world, Id quest);

// "battles": the floors of such a plan, whose enemies hold nothing yet.
Json::Array floorsOf(const Call& call, const Json& plan);
// Rolls what drops, and gives each find to an enemy that holds nothing else. Tells them as
// [{content_type, content_id, kind, rarity}], for the day of the victory. A player's first victory always
// brings at least one of the plan's drops, so that the page of the rewards isn't empty.
Json::Array assignDrops(World& world, const Json& plan, Json::Array& floors, Dice& dice, bool isFirstVictory);

// Such a find, for a bonus: of this card,
Json cardDropOf(World& world, const Json& card);
// or one of the plan's drops, each by its chance; null when it has none.
Json drawBonusDrop(World& world, const Json& plan, Dice& dice);

// One of "deck"."cards", from a row of `units`. It can learn nothing.
Json fighterOf(const Call& call, const Json& unit);

}  // namespace server::quests
