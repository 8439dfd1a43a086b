// The states in which a room's member waits for another's word. The scene leaves them when it has come; after
// five minutes without it, this device leaves the session.
#pragma once

#include "battle/engine/multi/battle_context_multi.h"
#include "battle/engine/multi/battle_sync_worker.h"

// For the board after a smash, or after an action. The host waits no longer than for a move.
class WaitSyncState : public MultiState<EBattleState::WaitSync> {
public:
    void onEnterImpl(EBattleState) override { mSyncWorker.start(context()); }
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState) override { mSyncWorker.cancel(); }

private:
    BattleSyncWait mSyncWorker;
};

// A guest of a party that is down: does the host pay? The time adds up over all the round's visits.
class WaitContinueState : public MultiState<EBattleState::WaitContinue> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState) override { context().removeLoadingAnimation(); }

private:
    float mWaitTime = 0;
};

// A guest who has won, until the host has told the server.
class WaitQuestResultState : public MultiState<EBattleState::WaitQuestResult> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState) override { context().removeLoadingAnimation(); }

private:
    float mWaitTime = 0;
};
