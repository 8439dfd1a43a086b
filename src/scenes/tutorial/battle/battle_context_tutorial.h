// The state machine of a tutorial round. Before a state is entered the round's script may put a speech in
// between: the battle then waits in TutorialExplain, and asks for that state again when all is said.
#pragma once

#include "battle/engine/battle_context.h"

class BattleContextTutorial : public BattleContext {
public:
    EBattleState convertToPlayState(Battle::kStep step) const override;

protected:
    bool createStateMap(StateMap& states) override;
    bool changeState() override;
};
