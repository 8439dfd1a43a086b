// The first state of every round. Creates the screen and the board, and waits for the opening animations.
// Rooms and the practice battle use subclasses of this state.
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
    // Creates the view without the floor, the header and the bars at the edges.
    void createField();
    virtual BattleFooter* createFooter();
    // Separates overlapping units. The result is the same on every device.
    void separateUnits();
    void resumeTurn();
    // Ends a resumed round that was already won or lost when the app was closed.
    void closeDecidedRound();

    // ---- The opening (round_production.cpp)
    void createStartLayer();
    bool isFinishProduction() const;
    void releaseStartLayer();

    engine::Ref<engine::Node> mStartLayer;  // contains the opening animations

private:
    void productionRoundStart(float delay);
    void productionBoss(float delay);
    // The parameters of these functions are null if the animation file is missing. The boss appears anyway.
    void showBossAfter(SSPlayer* announcement);
    void callbackShowBoss(SSPlayer* announcement);
    void callbackUpdateBossHP(SSPlayer* advent);
};
