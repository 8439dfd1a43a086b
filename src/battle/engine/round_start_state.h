// The first state of every round: it builds the screen and the board, and waits while the round's opening
// plays. Rooms and the practice derive their own from its steps.
#pragma once

#include "battle/engine/battle_state_base.h"
#include "engine/scene/node.h"

class BattleFooter;
class SSPlayer;

class RoundStartState : public BattleState<EBattleState::RoundStart> {
public:
    void onEnterImpl(EBattleState) override { initialize(); }
    void onUpdateImpl(float seconds) override;
    void onExitImpl(EBattleState) override { releaseStartLayer(); }

protected:
    // ---- Building (round_start_state.cpp)
    void initialize();
    void prepareScene();
    void createView();
    // All of it but floor and header.
    void createField();
    virtual BattleFooter* createFooter();
    // Lets the pieces jostle apart, the same way on every device.
    void separateUnits();
    void resumeTurn();
    // The resumed round had been decided before the app was closed.
    void closeDecidedRound();

    // ---- The opening (round_production.cpp)
    void createStartLayer();
    bool isFinishProduction() const;
    void releaseStartLayer();

    engine::Ref<engine::Node> mStartLayer;  // the opening's animations play on it

private:
    void productionRoundStart(float delay);
    void productionBoss(float delay);
    // Either may be null, when its animation is missing: the boss comes all the same.
    void showBossAfter(SSPlayer* announcement);
    void callbackShowBoss(SSPlayer* announcement);
    void callbackUpdateBossHP(SSPlayer* advent);
};
