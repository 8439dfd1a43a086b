// The damage formula: attack, combo, elements, the target's cuts and its defence. Reached through
// BattleUnitData::mCalcDamage.
#pragma once

#include <optional>

class BattleUnitData;

namespace Battle {
struct SkillInfo;
}

// The circumstances of one hit. It keeps the result, so that one hit is one number however often it is asked
// for.
struct CalcDamageOption {
    int comboCount = 0;
    int presetAttack = 0;  // when not 0, in the place of the attacker's
    bool backAttack = false;
    const Battle::SkillInfo* skill = nullptr;  // null for a plain contact
    bool noAttacker = false;
    std::optional<int> result{};
};

namespace Battle {

class CalcDamage {
public:
    // Attacker and skill may be null.
    CalcDamage(const BattleUnitData* attacker, const BattleUnitData* target, const SkillInfo* skill)
        : attacker_(attacker), target_(target), skill_(skill) {}

    int mCalcAttackDamage(CalcDamageOption& option) const;

private:
    const BattleUnitData* attacker_;
    const BattleUnitData* target_;
    const SkillInfo* skill_;
};

}  // namespace Battle
