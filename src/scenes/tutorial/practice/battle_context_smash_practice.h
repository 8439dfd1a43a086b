// The state machine of one try at the practice: one flick, the test for a hit, and a tap that ends it.
#pragma once

#include "battle/engine/battle_context.h"

class BattleContextSmashPractice : public BattleContext {
public:
    explicit BattleContextSmashPractice(bool firstBoot) : mIsFirstBoot(firstBoot) {}

    EBattleState convertToPlayState(Battle::kStep step) const override;
    // There is no quest to lose: it ends the try.
    bool giveUp(LeaveReason reason) override;

protected:
    bool createStateMap(StateMap& states) override;

private:
    const bool mIsFirstBoot;
};
