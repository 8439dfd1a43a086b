// The state machine for one attempt in the practice battle: the player flicks the unit, the hit is checked,
// and a tap ends the attempt.
#pragma once

#include "battle/engine/battle_context.h"

class BattleContextSmashPractice : public BattleContext {
public:
    explicit BattleContextSmashPractice(bool firstBoot) : mIsFirstBoot(firstBoot) {}

    EBattleState convertToPlayState(Battle::kStep step) const override;
    // Only ends the current attempt, because there is no quest to give up.
    bool giveUp(LeaveReason reason) override;

protected:
    bool createStateMap(StateMap& states) override;

private:
    const bool mIsFirstBoot;
};
