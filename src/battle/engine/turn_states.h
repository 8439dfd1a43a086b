// The states that carry a round from its opening to its decision.
//
//     HeadOrTail -> TurnStart -> FieldEvent -> (a player aims) -> UnitAttack -> UnitAttackEnd -> the next
//     action, or TurnEnd -> Null -> TurnStart, or RoundClear
#pragma once

#include "battle/engine/battle_state_base.h"

// Once in a round: the heal, the walls that begin damaged, and the skills of a round's start.
class HeadOrTailState : public BattleState<EBattleState::HeadOrTail> {
public:
    void onUpdateImpl(float seconds) override;
};

class TurnStartState : public BattleState<EBattleState::TurnStart> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;
};

class FieldEventState : public BattleState<EBattleState::FieldEvent> {
public:
    void onUpdateImpl(float seconds) override;
};

// A unit moves; a tap is the player's smash.
class UnitAttackState : public BattleState<EBattleState::UnitAttack> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;
    void onTouchBeganImpl(engine::Touch* touch) override;
};

class UnitAttackEndState : public BattleState<EBattleState::UnitAttackEnd> {
public:
    void onUpdateImpl(float seconds) override;
    void onTouchBeganImpl(engine::Touch* touch) override;
};

class TurnEndState : public BattleState<EBattleState::TurnEnd> {
public:
    void onUpdateImpl(float seconds) override;
};

// Won or lost. It waits for effects and drops, and stays current while the scene shows the end.
class RoundClearState : public BattleState<EBattleState::RoundClear> {
public:
    void onEnterImpl(EBattleState) override { mIsDone = false; }
    void onUpdateImpl(float seconds) override;
    void onTouchBeganImpl(engine::Touch* touch) override;

protected:
    bool mIsDone = false;
};
