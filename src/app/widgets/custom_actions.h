// Actions for shrinking bars, growing boxes, and the screen shake in battles.
#pragma once

#include "engine/scene/interval_actions.h"

// Scales a node horizontally only.
class ScaleToXAction : public engine::ScaleTo {
public:
    static ScaleToXAction* create(float seconds, float scale);
    engine::Action* copy() const override { return create(getDuration(), toX_); }
    void update(float t) override;
};

// Animates the content size of a node.
class SizeToAction : public engine::IntervalAction {
public:
    static SizeToAction* create(float seconds, float size) { return create(seconds, size, size); }
    static SizeToAction* create(float seconds, float width, float height);
    engine::Action* copy() const override { return create(getDuration(), end_.width, end_.height); }
    void startWithTarget(engine::Node* target) override;
    void update(float t) override;

private:
    engine::Size start_, end_;
};

// Shakes a node between `base` + `offset` and `base` - `offset`, switching every `framesPerFlip` frames. The
// node ends up at `base`.
class ActionVibration : public engine::IntervalAction {
public:
    static ActionVibration* create(float seconds, const engine::Point& base, const engine::Point& offset,
                                   int framesPerFlip);
    engine::Action* copy() const override { return create(getDuration(), base_, offset_, framesPerFlip_); }
    void update(float t) override;

private:
    engine::Point base_, offset_;
    int framesPerFlip_ = 1;
};
