// A colour over the whole window that reveals the screen ("start") or covers it ("end"). `done` is an action
// such as screen::call([this] { ... }); null is none.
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
    // Both, with that action between them.
    void startEnd(engine::FiniteAction* between);
    void endStart(engine::FiniteAction* between);
    // Whether no fade runs. If so, the layer is hidden too.
    bool isStop();

private:
    void fade(std::initializer_list<engine::FiniteAction*> steps);

    float fadeTime_ = 0.5f;
};
