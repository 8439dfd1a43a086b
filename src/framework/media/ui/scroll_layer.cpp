#include "framework/media/ui/scroll_layer.h"

#include <algorithm>

#include "engine/base/services.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"

namespace tamselApp::ui {

using engine::Event;
using engine::Point;
using engine::Touch;
using engine::TouchSet;

// ---- The finger

void ScrollLayer::follow(const Touch* touch, bool stopsContent) {
    touchId = touch->getId();
    scrollsOnly = stopsContent || touch->wasPassedOn();
    touchCameFromDispatcher = isTouchEnabled();
    firstTouchPoint = lastTouchPoint = touch->getLocation();
    firstTouchTime = engine::clock().seconds();
    touchLog.clear();
    schedule(&ScrollLayer::updateTouchedPt, 0);
}

void ScrollLayer::updateTouchedPt(float seconds) {
    // Touches were disabled during this touch, for example by a dialog, so the end of the touch won't be
    // reported.
    if (touchCameFromDispatcher && !isTouchEnabled()) return raiseForceCancelledEvent();
    touchLog.push_front({lastTouchPoint, seconds});
    if (touchLog.size() > TOUCH_LOG_SIZE) touchLog.pop_back();
}

// The game knows in which frame the finger was lifted, but not when. So the speed is measured up to the frame
// before.
Point ScrollLayer::calcSlideOffset(const Point& releasePoint) const {
    constexpr float kMeasuredTime = 0.04f, kShortestTime = 0.01f;  // in seconds
    float seconds = 0;
    std::size_t oldest = 0;
    while (seconds < kMeasuredTime && oldest + 1 < touchLog.size()) seconds += touchLog[oldest++].elapsed;
    if (seconds >= kShortestTime)
        return (touchLog[oldest].point - touchLog.front().point) * (PREV_POINT_STORE_INTERVAL / seconds);
    // The touch was too short for that. Use its average speed, and assume that it took at least 1/30 s.
    const auto total = static_cast<float>(engine::clock().seconds() - firstTouchTime);
    return (firstTouchPoint - releasePoint) * (1 / std::max(total / PREV_POINT_STORE_INTERVAL, 1.0f));
}

void ScrollLayer::touchesBegan(const TouchSet& touches, Event* event) {
    if (isTouching()) raiseForceCancelledEvent();
    Touch* first = touches.anyObject();
    if (first) touchBegan(first, event);
}

void ScrollLayer::touchesMoved(const TouchSet& touches, Event* event) {
    if (Touch* touch = findTouch(touches, touchId)) touchMoved(touch, event);
}

void ScrollLayer::touchesEnded(const TouchSet& touches, Event* event) {
    if (Touch* touch = findTouch(touches, touchId)) touchEnded(touch, event);
}

void ScrollLayer::touchesCancelled(const TouchSet& touches, Event* event) {
    if (Touch* touch = findTouch(touches, touchId)) touchCancelled(touch, event);
}

// ---- The content

void ScrollLayer::moveContainer(Motion kind, const Point& target, float seconds, float easeRate,
                                const engine::Callback<void()>& then) {
    stopContainer(kind);
    auto* move = engine::EaseOut::create(engine::MoveTo::create(seconds, target), easeRate);
    auto* motion = engine::Sequence::create({move, engine::Call::create(then)});
    motion->setTag(static_cast<int>(kind));
    getContainer()->runAction(motion);
}

}  // namespace tamselApp::ui
