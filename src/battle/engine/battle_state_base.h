// One state of the battle: what a frame, a touch or the back key means while it is the current one. A state
// is thin; the work is the scene's. What it needs is handed to it before the request that enters it.
#pragma once

#include "battle/engine/battle_states.h"

class BattleContext;
class BattleScene;
class BattleViewController;
namespace engine {
class Touch;
class TouchSet;
}  // namespace engine

class BattleStateBase {
public:
    virtual ~BattleStateBase() = default;

    virtual EBattleState myStateImpl() const = 0;
    const char* getMyStateString() const { return nameOf(myStateImpl()); }

    // ---- Transitions
    // Asked before it is entered: the state to enter instead, or the current one to refuse.
    virtual EBattleState onChangeStateImpl(EBattleState current) { return myStateImpl(); }
    virtual void onEnterImpl(EBattleState previous) {}
    virtual void onExitImpl(EBattleState next) {}
    // False holds all requests back, and its own frames with them.
    virtual bool changeableStateImpl() const { return true; }

    // ---- While it is current
    // Counts the scene's mStateTime and moves its zoom, then onUpdateImpl.
    void onUpdate(float seconds);
    virtual void onUpdateImpl(float seconds) {}
    // Of the one finger that is followed. Its end gets lost when a call or a dialog comes in.
    virtual void onTouchBeganImpl(engine::Touch* touch) {}
    virtual void onTouchMovedImpl(engine::Touch* touch) {}
    virtual void onTouchEndedImpl(engine::Touch* touch) {}
    // A second finger, or the first one anew after its end got lost; nothing more is heard of that gesture.
    virtual void onMultiTouchedImpl(const engine::TouchSet& touches) {}
    virtual void onClickedBackKeyImpl() {}
    virtual void onAppSuspendedImpl() {}
    virtual void onAppResumedImpl() {}

protected:
    BattleScene& scene() const;
    BattleViewController& view() const;

    BattleContext* mContext = nullptr;  // its owner

    friend class BattleContext;
};

// The base of a state that stands for kState:  class TurnEndState : public BattleState<EBattleState::TurnEnd>
template <EBattleState kState, class Base = BattleStateBase>
class BattleState : public Base {
public:
    EBattleState myStateImpl() const override { return kState; }
};

class NullState : public BattleState<EBattleState::Null> {};
class DebugStopState : public BattleState<EBattleState::DebugStop> {};
