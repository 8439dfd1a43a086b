#include "scenes/tutorial/battle/battle_context_tutorial.h"

#include "scenes/tutorial/battle/tutorial_states.h"

using enum EBattleState;

EBattleState BattleContextTutorial::convertToPlayState(Battle::kStep step) const {
    switch (step) {
        case Battle::kStepBattleResultLose:
        case Battle::kStepBattleResultClear:
            return Invalid;
        case Battle::kStepTutorialExplain:
            return TutorialExplain;
        default:
            return BattleContext::convertToPlayState(step);
    }
}

bool BattleContextTutorial::createStateMap(StateMap& states) {
    if (!BattleContext::createStateMap(states)) return false;
    addState<TurnStartTutorialState>(states);
    addState<OperateSelectTutorialState>(states);
    addState<OperatingPlayerTutorialState>(states);
    addState<ShowSkillMenuTutorialState>(states);
    addState<UnitAttackTutorialState>(states);
    addState<UnitAttackEndTutorialState>(states);
    addState<RoundClearTutorialState>(states);

    addState<TutorialExplainState>(states);
    addState<TutorialGameOverState>(states);
    addState<TutorialGameClearState>(states);
    return true;
}

// Unlike in other battles, states can't refuse a transition. The old state is exited before the script runs,
// so that the script sees the effects of the exit.
bool BattleContextTutorial::changeState() {
    const EBattleState requested = mChangeRequests.empty() ? Null : mChangeRequests.back();
    mChangeRequests.clear();
    BattleStateBase* const state = getStateClass(requested);
    if (!state) return false;

    mChangingState = true;
    exitCurrent(requested);
    const bool explains = state->onChangeStateImpl(mCurrentState) == TutorialExplain;
    if (explains)
        getStateClass<TutorialExplainState>(TutorialExplain)
            ->setPrerequiredParam(requested == TutorialExplain ? mCurrentState : requested);
    enter(explains ? TutorialExplain : requested);
    mChangingState = false;
    return true;
}
