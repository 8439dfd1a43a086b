#include "framework/media/ui/scroll_layer.h"

#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"

namespace tamselApp::ui {

using engine::Event;
using engine::Touch;
using engine::TouchSet;

// ---- The finger

void ScrollLayer::follow(const Touch* touch, bool stopsContent) {
    touchId = touch->getId();
    scrollsOnly = stopsContent || touch->wasPassedOn();
    touchCameFromDispatcher = isTouchEnabled();
    schedule(&ScrollLayer::sampleTouch, PREV_POINT_STORE_INTERVAL);
}

void ScrollLayer::sampleTouch(float seconds) {
    // Touches were disabled during this touch, for example by a dialog, so the end of the touch won't be
    // reported.
    if (touchCameFromDispatcher && !isTouchEnabled()) return raiseForceCancelledEvent();
    updateTouchedPt(seconds);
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

void ScrollLayer::moveContainer(Motion kind, const engine::Point& target, float seconds, float easeRate,
                                const engine::Callback<void()>& then) {
    stopContainer(kind);
    auto* move = engine::EaseOut::create(engine::MoveTo::create(seconds, target), easeRate);
    auto* motion = engine::Sequence::create({move, engine::Call::create(then)});
    motion->setTag(static_cast<int>(kind));
    getContainer()->runAction(motion);
}

}  // namespace tamselApp::ui
