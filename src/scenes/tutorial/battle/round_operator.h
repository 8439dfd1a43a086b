// The script of one round of the tutorial battle. States and layer call its hooks at fixed moments; it
// decides what the player may do, and what the guide says and shows. It outlasts the tries at its round.
#pragma once

#include <vector>

#include "app/guide/zq_tutorial_message_layer.h"
#include "battle/engine/battle_states.h"

class BattleTutorialLayer;
class BattleUnitData;
class UnitAttackTutorialState;

class BattleTutorialRoundOperator {
public:
    using enum EBattleState;

    virtual ~BattleTutorialRoundOperator() = default;

    // Before each try: the first, then the layer that is built for it.
    virtual void setInitStep() = 0;
    void setLayer(BattleTutorialLayer* layer) { mLayer = layer; }

    // ---- Before a state is entered: that state, or TutorialExplain after opening a message

    virtual EBattleState onChangeStateOperateSelect() { return OperateSelect; }
    virtual EBattleState onChangeStateOperatingPlayer() { return OperatingPlayer; }
    // The flicking hand has done its work.
    virtual EBattleState onChangeStateUnitAttack();
    virtual EBattleState onChangeStateUnitAttackEnd() { return UnitAttackEnd; }

    // ---- What happens

    // No unit calls, and no Killer Move is charged.
    virtual void onExitStateTurnStart();
    virtual void onEnterStateShowSkillMenu() {}
    virtual void onExitStateShowSkillMenu() {}
    // After each frame of a move.
    virtual void onUnitAttackUpdate(const BattleUnitData& unit, UnitAttackTutorialState& state) {}
    virtual void onSmash() {}
    virtual void onActionEndProcessLast() {}
    // That page of a message has appeared, counted from 0; the last one has been read.
    virtual void onShowPage(int index) {}
    virtual void onFinishMessageLayer() = 0;

    // ---- What may happen

    virtual bool canSelectUnit(const BattleUnitData* unit) const;
    virtual bool canAttackStartUnit() const { return true; }
    virtual bool canTouchBeganProcessOnAttack() const { return true; }
    virtual bool canHirameki() const { return false; }
    virtual bool canEnemyAttack() const { return false; }

protected:
    // The tutorial's record holds it.
    static int step();
    static void setStep(int step);
    // With the party at full strength.
    static void beginAt(int step);

    // Goes to that step, at which the battle waits for the pages to be read.
    EBattleState explain(const std::vector<Speech>& pages, int step);
    // In the middle of a move: it freezes, and a hand asks for the tap.
    void askForTap(Speech words, UnitAttackTutorialState& state);
    void retry();

    // The leader; and null when no enemy is left.
    static BattleUnitData& getMainUnitData();
    static BattleUnitData* getTopEnemy();
    static void clearGp(BattleUnitData& unit);
    static void fillGp(BattleUnitData& unit);
    // The leader calls for attention, with sparkles of that strength.
    static void enableAppear(int strength);
    static void disableAppear();

    BattleTutorialLayer* mLayer = nullptr;
    bool mIsFreeSelection = false;  // others than the leader may be taken up
};
