// What the result's pages have in common: their sequencer, their own copy of the result, and that a touch
// anywhere hurries them on.
#pragma once

#include "battle/rules/battle_clear_result_data.h"
#include "engine/scene/layer.h"

class BattleResultLayer;

class ResultPage : public engine::Layer {
public:
    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }

protected:
    // False without a sequencer.
    bool initPage(BattleResultLayer* sequencer, const BattleClearResultData& result);
    // At the top of the screen.
    engine::Node* addTitle(const char* picture);

    BattleResultLayer* mSequencer = nullptr;  // which holds this page
    BattleClearResultData mResult;
};
