// Three actions of the game's own: bars that shrink, boxes that grow, and the shake of the battle.
#pragma once

#include "engine/scene/interval_actions.h"

// Never touches the Y scale.
class ScaleToXAction : public engine::ScaleTo {
public:
    static ScaleToXAction* create(float seconds, float scale);
    engine::Action* copy() const override { return create(getDuration(), toX_); }
    void update(float t) override;
};

// Changes the content size.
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

// To base + offset and base - offset in turn, each for so many frames; ends on the base.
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
