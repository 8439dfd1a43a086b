// A layer that fades the whole window to or from a colour. `start` reveals the screen, and `end` hides it.
// `done` runs afterwards and may be null.
#pragma once

#include <initializer_list>

#include "engine/scene/action.h"
#include "engine/scene/layer.h"

class FadeLayer : public engine::ColorLayer {
public:
    static FadeLayer* create(const engine::ColorA& color = {255, 255, 255, 255});
    void setFadeTime(float seconds) { fadeTime_ = seconds; }

    void start(engine::FiniteAction* done = nullptr);
    void end(engine::FiniteAction* done = nullptr);
    // These functions run one fade after the other, with the action `between` in the middle.
    void startEnd(engine::FiniteAction* between);
    void endStart(engine::FiniteAction* between);
    // If no fade is running, hides the layer and returns true.
    bool isStop();

private:
    void fade(std::initializer_list<engine::FiniteAction*> steps);

    float fadeTime_ = 0.5f;
};
