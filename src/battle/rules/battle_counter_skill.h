// Passive skills that strike back. They must not fire inside the contact that caused them, so they wait here
// until the frame's hits are done.
#pragma once

#include <vector>

#include "battle/rules/battle_types.h"
#include "battle/rules/skill_types.h"

// Unique numbers.
struct BattleCounterSkillUnit {
    int source = Battle::kNoPiece;
    int unit = Battle::kNoPiece;  // who may strike back
};

class BattleCounterSkill {
public:
    // What is added while counters fire is dropped: two of them would answer each other for ever.
    void addBadConditionUnit(BattleCounterSkillUnit entry);
    void addSmashUnit(BattleCounterSkillUnit entry);
    // Fires and forgets all. False when no skill answered.
    bool startCounterSkill();

    int mCurrentSource = Battle::kNoPiece;  // at whom the counter that fires now is aimed

private:
    bool _startCounterSkill(std::vector<BattleCounterSkillUnit>& queue, Battle::kSkillType type,
                            float& delay);

    std::vector<BattleCounterSkillUnit> mBadConditionUnits, mSmashUnits;
    bool firing_ = false;
};
