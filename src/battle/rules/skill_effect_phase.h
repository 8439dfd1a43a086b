// Collects the damage and the heals of one hit or strike, and deals them all when it is closed.
#pragma once

#include <algorithm>
#include <list>

class BattleUnitData;

namespace Battle {

struct SkillInfo;

class SkillEffectPhaseData {
public:
    struct TargetData {
        BattleUnitData* unit = nullptr;
        const SkillInfo* skill = nullptr;  // the first that hit it
        int damage = 0;                    // a heal is negative
    };

    // A smash has no actor. Targets that were collected before stay.
    void mInit(BattleUnitData* actor);
    // A new record for a unit that has none.
    TargetData* mAddAttacked(BattleUnitData* unit);
    TargetData* mFindTarget(const BattleUnitData* unit);
    // Adds to the unit's record, when it has one.
    void mSetDamage(const BattleUnitData* unit, const SkillInfo* skill, int amount);

    void mSetWaitTime(float seconds) { waitTime_ = std::max(waitTime_, seconds); }
    void mUpdate(float seconds) { waitTime_ = std::max(waitTime_ - seconds, 0.0f); }
    bool mIsActive() const { return active_; }
    bool mIsRunning() const { return active_ && waitTime_ > 0; }

    // Deals all, shown after the delay, and closes.
    void mFinal(float delay, bool endOfAttack);

private:
    void mApplyDamage(const TargetData& target, float delay) const;

    bool active_ = false;
    BattleUnitData* actor_ = nullptr;
    float waitTime_ = 0;
    std::list<TargetData> targets_;
};

}  // namespace Battle
