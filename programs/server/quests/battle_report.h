// What a game tells of a battle when it has ended. Its own score is not asked for: the server reckons that.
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
    std::set<std::string> inspirationIds;  // identifiers of inspirations
};

// Into the player's records, from which the missions read too. For won and lost battles alike.
void addToRecords(World& world, Id player, const BattleReport& report);

}  // namespace server::quests
