// The state machine for a round of the tutorial battle. Before a state is entered, the round's script can
// insert a speech. The machine then enters TutorialExplain first, and the requested state when the speech is
// over.
#pragma once

#include "battle/engine/battle_context.h"

class BattleContextTutorial : public BattleContext {
public:
    EBattleState convertToPlayState(Battle::kStep step) const override;

protected:
    bool createStateMap(StateMap& states) override;
    bool changeState() override;
};
