// One firing of a skill, from the choice of its targets to its last animation. All that it does is decided at
// once; what shows is queued behind a running delay, and the damage waits in the scene's skill effect phase.
#pragma once

#include <deque>
#include <vector>

#include "battle/engine/battle_scene.h"
#include "battle/rules/delay_nodes.h"

class SkillStrike {
public:
    // What the units that join in an active skill hand on to each other.
    struct Chain {
        std::deque<BattleUnitData*> cooperators;  // who is still to strike
        Battle::UnitList hitUnits;                // by the first strike, and so everybody's targets
    };

    SkillStrike(BattleScene& scene, const BattleField::Smash& smash, Chain& chain);

    // True when the skill had an effect. `endDelay`, when given, is told when its animations end.
    bool fire(float* endDelay);

private:
    using Strike = BattleField::Strike;
    struct Blow {
        BattleUnitData* target;
        int damage;
    };

    // ---- Whom, and with what
    void mCheckHirameki();
    Battle::UnitList mSetupSkillTargetList(int count) const;

    // ---- What it does. Those that answer tell whether the target has received something.
    void strikeTargets();
    bool strike(BattleUnitData& target, b2Body& body);
    bool rollHit(const BattleUnitData& target) const;
    bool attack(BattleUnitData& target, int power);
    bool knockBack(BattleUnitData& target, b2Body& body, int force);
    bool heal(BattleUnitData& target, int amount);
    bool cure(BattleUnitData& target, int chance);
    bool disarm(BattleUnitData& target, int chance);
    bool delayNextActions(BattleUnitData& target, int actions);
    bool enchant(BattleUnitData& target);

    // ---- What shows, and who joins in
    void announce();
    void startDelayNodes();
    void collectChainedUnits();
    void showEffects();
    void showDamageOnLanding();
    bool cooperate();
    float landingTime() const;

    BattleScene& scene_;
    BattleUnitData& unit_;
    const Strike strike_;
    const bool noCutin_;
    const float direction_;
    Chain& chain_;
    Battle::SkillInfo* skill_;
    float delay_;

    bool isSmash_ = false;  // the unit's plain smash, for want of another skill
    bool hadEffect_ = false, wasHostile_ = false, enchantedItself_ = false;
    Battle::UnitList inspirationTargets_;  // those of a skill that has just sparked
    Battle::UnitList affected_, healed_;
    std::vector<Blow> blows_;
    Battle::DelayNodeList delayNodes_;
};
