// The results that the game reports after a battle. The score isn't included, because the server calculates
// it.
#pragma once

#include <set>
#include <string>

#include "rules/quest_result.h"
#include "server/frame/call.h"

namespace server::quests {

struct BattleReport {
    static BattleReport of(const Field& result);

    rules::QuestScore::Tallies tallies;
    int enemiesKnocked = 0, maxCombo = 0;
    Id mvp = 0;
    std::set<std::string> inspirationIds;  // identifiers of the inspirations that sparked
};

// Adds a battle to the player's records, which also count towards missions. Call this after every battle, won
// or lost.
void addToRecords(World& world, Id player, const BattleReport& report);

}  // namespace server::quests
