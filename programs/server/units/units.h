// What a player owns: units, stacks of item cards, skills, decks and evolution items.
#pragma once

#include <vector>

#include "server/frame/domain.h"

namespace server::units {

Domain domain();

inline constexpr int kDeckSize = 3;
inline constexpr int kSkillSlots = 4;

// A new unit, or one more on the stack of an item card. Gives the id of either.
Id give(World& world, Id player, Id card, int level = 1);
// Mastered. Into the next free slot of the unit, or for 0 into the box.
Id addSkill(World& world, Id player, Id skill, Id unit = 0);
void addEvolutionItems(World& world, Id player, Id item, int quantity);
// All his decks, each with these units, leader first.
void createDecks(World& world, Id player, const std::vector<Id>& team);

// For a row of `units`; may raise its level. At the highest it gains none.
void addExperience(World& world, const Json& unit, int amount);

// After every change of a unit or its slots: the game fetches only what has changed.
void touch(World& world, Id unit);

// Rows of `units`. Null for a unit that is gone or not his.
Json find(World& world, Id player, Id unit);
Json leaderOf(World& world, Id player);
// The master data of such a row.
const Json& cardOf(World& world, const Json& unit);
// Such a row's luck with the bonus of a full one, as everybody is told it and every rule reckons with it.
int luckOf(World& world, const Json& unit);
// Such a row as the game reads it.
Json recordOf(World& world, const Json& unit);
// All his skills, as the game reads them.
Json::Array skillRecordsOf(World& world, Id player);
// [{id, skill_id, level, rarity, skill_extension_id}] in the order of the slots.
Json::Array skillsOf(World& world, Id unit);

// At each start: takes out of the boxes and teams what the content no longer knows, and brings back what it
// knows again.
void setAsideUnknownItems(World& world);

extern const std::vector<Route> kListRoutes, kSaleRoutes, kGrowthRoutes, kSkillRoutes, kDeckRoutes;

}  // namespace server::units
