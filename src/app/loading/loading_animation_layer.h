// The loading animation: alone, with tips, or with a counter and a gauge. The counter counts tens of things;
// the gauge fills once over each ten.
#pragma once

#include <string>

#include "engine/scene/layer.h"

namespace engine {
class CellLabel;
class ProgressBar;
}  // namespace engine

class LoadingAnimationLayer : public engine::Layer {
public:
    enum LoadingAnimationType { kCentred, kWithTips, kDownloadCounter, kTutorialGauge };

    static LoadingAnimationLayer* create();
    // Counts when the mode is set.
    bool getTipsRandom() const { return tipsRandom_; }
    void setTipsRandom(bool random) { tipsRandom_ = random; }
    // Once. Without the animation's file the layer stays empty.
    void setViewMode(LoadingAnimationType mode);

    // Of kDownloadCounter, whose gauge is hidden until there is a total.
    void setProgress(int count, int total);
    // Of kTutorialGauge.
    void setProgressTutorial(int count, int total);

private:
    void addTips();
    void addArrow();
    void addCounter();
    void addGauge(engine::Node* parent, const engine::Point& place);
    // Gives the width of both.
    float setCounter(const std::string& count, const std::string& total);
    void setCounterPosition(float left);

    // Its descendants; null in a mode without them.
    engine::Node* animation_ = nullptr;
    engine::CellLabel* countLabel_ = nullptr;
    engine::CellLabel* totalLabel_ = nullptr;
    engine::Node* framedGauge_ = nullptr;
    engine::ProgressBar* gauge_ = nullptr;
    bool tipsRandom_ = true;
};
