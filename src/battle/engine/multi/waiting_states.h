// States in which a device waits for a message from another member of the room. The scene changes the state
// when the message arrives. If there is no message after five minutes, the device leaves the session.
#pragma once

#include "battle/engine/multi/battle_context_multi.h"
#include "battle/engine/multi/battle_sync_worker.h"

// Waits for the board that another member sends after a smash or an action. On the host's device, the time
// limit for moves applies.
class WaitSyncState : public MultiState<EBattleState::WaitSync> {
public:
    void onEnterImpl(EBattleState) override { mSyncWorker.start(context()); }
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState) override { mSyncWorker.cancel(); }

private:
    BattleSyncWait mSyncWorker;
};

// A defeated guest waits here until the host has decided whether to pay for a continue. The time limit
// applies to the total waiting time in a round.
class WaitContinueState : public MultiState<EBattleState::WaitContinue> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState next) override;

private:
    float mWaitTime = 0;
};

// A victorious guest waits here until the host has reported the result to the server.
class WaitQuestResultState : public MultiState<EBattleState::WaitQuestResult> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState) override { context().removeLoadingAnimation(); }

private:
    float mWaitTime = 0;
};
