// What a defeated enemy leaves behind, and its flight to the footer's counter.
#pragma once

#include <string>

#include "battle/rules/battle_types.h"
#include "rules/reward_kinds.h"

struct BattleDropData {
    enum class kKind {
        None = 0,
        Unit = rules::namesOf(rules::Reward::unit).drop,
        Treasure = rules::namesOf(rules::Reward::evolutionItem).drop,
        OtherUnit = rules::namesOf(rules::Reward::itemCard).drop,
        Ticket = rules::namesOf(rules::Reward::ticket).drop,
    };

    static constexpr engine::Point kCounterPosition{300, 60};  // on the screen

    void mInit(kKind kind, int grade) { *this = {kind, grade}; }
    bool hasDrop() const { return static_cast<int>(mKind) > 0 && mGrade > 0; }

    // Where the unit stands. A ticket shows nothing.
    void mAddDropEffect(const BattleUnitData* unit, float delay) const;
    static void sAddDropMoveEffect(const BattleUnitData* unit, const std::string& file, int loops,
                                   float delay);
    static engine::Point sGetScenePosition(const BattleUnitData* unit);

    kKind mKind = kKind::None;
    int mGrade = 0;
};
