// The four lessons of the tutorial battle, a round and a source each. Their steps are numbered through.
#pragma once

#include "scenes/tutorial/battle/round_operator.h"

// A flick pushes the enemy off the floor.
class BattleTutorialRound1 : public BattleTutorialRoundOperator {
public:
    enum Step { kBegins = 1, kIntro, kIntroRead, kFlick, kMissed, kRetried, kPraise, kPraiseRead, kOver };

    void setInitStep() override;
    EBattleState onChangeStateOperateSelect() override;
    EBattleState onChangeStateUnitAttack() override;
    EBattleState onChangeStateUnitAttackEnd() override;
    void onShowPage(int index) override;
    void onFinishMessageLayer() override;

private:
    static constexpr int kNoSpotlight = -1;

    void illustrateIntro(int page);
    void focusOnActionCount(const BattleUnitData& enemy);

    bool mIsExplained = false, mIsResultShown = false;
    int mSpotlight = kNoSpotlight;  // it wanders from the leader to the enemy and back
};

// A tap stops the unit.
class BattleTutorialRound2 : public BattleTutorialRoundOperator {
public:
    enum Step {
        kBegins = 10,
        kIntro,
        kIntroRead,
        kFlick,
        kPraise,
        kPraiseRead,
        kMissed,
        kRetried,
        kFreePlay
    };

    void setInitStep() override { beginAt(kBegins); }
    EBattleState onChangeStateOperateSelect() override;
    EBattleState onChangeStateUnitAttack() override;
    EBattleState onChangeStateUnitAttackEnd() override;
    void onSmash() override { mHasSmashed = true; }
    void onFinishMessageLayer() override;

private:
    bool mIsExplained = false, mHasSmashed = false;
};

// A Killer Move sparks in the unit that calls.
class BattleTutorialRound3 : public BattleTutorialRoundOperator {
public:
    enum Step {
        kBegins = 20,
        kIntro,
        kIntroRead,
        kFlick,
        kTapNow,
        kTapped,
        kPraise,
        kPraiseRead,
        kMissed,
        kRetried,
        kFreePlay,
    };

    void setInitStep() override;
    EBattleState onChangeStateOperateSelect() override;
    EBattleState onChangeStateOperatingPlayer() override;
    EBattleState onChangeStateUnitAttackEnd() override;
    void onUnitAttackUpdate(const BattleUnitData& unit, UnitAttackTutorialState& state) override;
    void onFinishMessageLayer() override;

    bool canSelectUnit(const BattleUnitData* unit) const override;
    bool canTouchBeganProcessOnAttack() const override { return !mIsAttackLocked; }
    bool canHirameki() const override { return mAllowsInspiration; }
    bool canEnemyAttack() const override { return true; }

private:
    bool mIsAttackLocked = false;  // the unit flies, and it is too early for the tap
    bool mAllowsInspiration = false, mIsPromptShown = false;
    int mInRangeCount = 0;  // one for each enemy in each frame
};

// That move is chosen, and strikes the boss.
class BattleTutorialRound4 : public BattleTutorialRoundOperator {
public:
    enum Step {
        kBegins = 31,
        kIntro,
        kTapTheUnit,
        kInMenu = 35,
        kFlick,
        kChosen,
        kNotChosen = 39,
        kTapTheUnitAgain,
        kTapNow,
        kTapped,
        kPraise,
        kMissed = 45,
        kRetried,
        kFreePlay,
    };

    void setInitStep() override;
    void onExitStateTurnStart() override;
    EBattleState onChangeStateOperateSelect() override;
    EBattleState onChangeStateUnitAttackEnd() override;
    void onEnterStateShowSkillMenu() override;
    void onExitStateShowSkillMenu() override;
    void onUnitAttackUpdate(const BattleUnitData& unit, UnitAttackTutorialState& state) override;
    void onActionEndProcessLast() override;
    void onShowPage(int index) override;
    void onFinishMessageLayer() override;

    bool canAttackStartUnit() const override { return mIsSkillChosen; }
    bool canTouchBeganProcessOnAttack() const override { return mIsPromptShown; }
    bool canEnemyAttack() const override { return true; }

private:
    bool mIsSkillChosen = false, mIsPromptShown = false;
};
