// What a round of the tutorial battle asks of the scene that holds it.
#pragma once

class ITutorialBattleController {
public:
    virtual ~ITutorialBattleController() = default;
    // Both replace the layer that asks, which lives on until the frame's end.
    virtual void requestNextBattle() = 0;
    virtual void requestRoundRetry() = 0;
    // The guide has said his last word.
    virtual void finshedTutorial() = 0;
};
