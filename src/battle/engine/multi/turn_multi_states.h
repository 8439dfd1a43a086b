// Multiplayer versions of the battle states. A round begins with the host's board, a turn has a time limit,
// and the other members see how the player aims.
#pragma once

#include "battle/engine/multi/battle_context_multi.h"
#include "battle/engine/multi/battle_sync_worker.h"
#include "battle/engine/operate_select_state.h"
#include "battle/engine/operating_player_state.h"
#include "battle/engine/result_states.h"
#include "battle/engine/round_start_state.h"

class RoundStartMultiState : public MultiState<EBattleState::RoundStart, RoundStartState>,
                             private IBattleSyncWorkerEventListener {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState next) override;

private:
    BattleFooter* createFooter() override;
    void createWeeah();
    void onStartSync() override;
    void onSyncSucceeded() override;

    bool mSynced = true;
    BattleSyncWait mSyncWorker;
};

class OperateSelectMultiState : public MultiState<EBattleState::OperateSelect, OperateSelectState> {
public:
    void onUpdateImpl(float seconds) override;
};

class OperatingPlayerMultiState : public MultiState<EBattleState::OperatingPlayer, OperatingPlayerState> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onExitImpl(EBattleState next) override;
    void onUpdateImpl(float seconds) override;
    void onTouchMovedImpl(engine::Touch* touch) override;

private:
    bool startMove() override;
    void sendMoveArrowAction(engine::Point touch);
    void sendMoveStartAction(engine::Point start);
};

// Waits for a tap after a victory. After the tap, each member continues independently.
class BattleResultClearWaitMultiState : public BattleResultClearWaitState {
public:
    void onTouchBeganImpl(engine::Touch* touch) override;
};
