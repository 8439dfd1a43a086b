#include "app/widgets/custom_actions.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/node.h"

using namespace engine;

ScaleToXAction* ScaleToXAction::create(float seconds, float scale) {
    return createWith<ScaleToXAction>(
        [&](ScaleToXAction& action) { return action.initWithDuration(seconds, scale, scale); });
}

void ScaleToXAction::update(float t) {
    if (getTarget()) getTarget()->setScaleX(std::lerp(startX_, toX_, t));
}

SizeToAction* SizeToAction::create(float seconds, float width, float height) {
    return createWith<SizeToAction>([&](SizeToAction& action) {
        action.end_ = {width, height};
        return action.initWithDuration(seconds);
    });
}

void SizeToAction::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    start_ = target->getContentSize();
}

void SizeToAction::update(float t) {
    if (!getTarget()) return;
    getTarget()->setContentSize(
        {std::lerp(start_.width, end_.width, t), std::lerp(start_.height, end_.height, t)});
}

ActionVibration* ActionVibration::create(float seconds, const Point& base, const Point& offset,
                                         int framesPerFlip) {
    return createWith<ActionVibration>([&](ActionVibration& action) {
        action.base_ = base;
        action.offset_ = offset;
        action.framesPerFlip_ = std::max(framesPerFlip, 1);
        return action.initWithDuration(seconds);
    });
}

void ActionVibration::update(float t) {
    constexpr float kFrameSeconds = 0.0167f;
    if (!getTarget()) return;
    if (t >= 1) return getTarget()->setPosition(base_);
    // Round to the nearest frame, because frame times vary a little.
    const long flips = std::lround(getElapsed() / kFrameSeconds) / framesPerFlip_;
    getTarget()->setPosition(flips % 2 == 0 ? base_ + offset_ : base_ - offset_);
}
