#include "framework/media/ui/scroll_view.h"

#include <cmath>

#include "engine/draw/view.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/instant_actions.h"
#include "engine/scene/interval_actions.h"
#include "framework/media/ui/list_geometry.h"

namespace tamselApp::ui {

using engine::Event;
using engine::Point;
using engine::Size;
using engine::Touch;
using engine::TouchSet;

// The container's own motions. One of a kind runs at a time: a new one takes over from where the old one is.
static constexpr int kMoveTag = 0x5C01, kBounceTag = 0x5C02;
static constexpr float kStandstill = 1e-5f;

QXScrollView* QXScrollView::create(const Size& viewSize, const Size& contentSize) {
    return engine::createWith<QXScrollView>(
        [&](QXScrollView& view) { return view.initWithSize(viewSize, contentSize); });
}

bool QXScrollView::initWithSize(const Size& viewSize, const Size& contentSize) {
    if (!init()) return false;
    setContentSize(viewSize);
    container = engine::Layer::create();
    container->setIgnoreAnchorPointForPosition(false);
    container->setAnchorPoint({0, 0});
    container->setPosition(Point());
    container->setContentSize(
        {std::max(contentSize.width, viewSize.width), std::max(contentSize.height, viewSize.height)});
    addChild(container.get());
    setTouchMode(engine::TouchMode::AllAtOnce);
    setTouchEnabled(true);
    return true;
}

void QXScrollView::buildScrollView() {
    basePosition = container->getPosition();
    const Size max = getMaxOffsetSize();
    const bool right = startCorner == TOP_RIGHT || startCorner == BOTTOM_RIGHT;
    const bool top = startCorner == TOP_LEFT || startCorner == TOP_RIGHT;
    scrollOffset = {right ? max.width : 0, top ? max.height : 0};
    updateOffset();
}

// ---- Offsets

Size QXScrollView::getMaxOffsetSize() const {
    const Size content = container->getContentSize(), view = getContentSize();
    return {content.width - view.width, content.height - view.height};
}

void QXScrollView::setOffsetSize(Size* size, float x, float y) const {
    if (moving) return;
    if (direction & VERTICAL) size->height = y;
    if (direction & HORIZONTAL) size->width = x;
}

void QXScrollView::setScrollOffsetX(float x) {
    setOffsetSize(&scrollOffset, std::min(x, getMaxOffsetSize().width), scrollOffset.height);
    updateOffset();
}

void QXScrollView::setScrollOffsetY(float y) {
    setOffsetSize(&scrollOffset, scrollOffset.width, std::min(y, getMaxOffsetSize().height));
    updateOffset();
}

float QXScrollView::getScrollPerX() const {
    return fractionOf(scrollOffset.width, getMaxOffsetSize().width);
}
float QXScrollView::getScrollPerY() const {
    return fractionOf(scrollOffset.height, getMaxOffsetSize().height);
}

void QXScrollView::setScrollPerX(float fraction) {
    setScrollOffsetX(std::clamp(fraction, 0.0f, 1.0f) * getMaxOffsetSize().width);
}

void QXScrollView::setScrollPerY(float fraction) {
    setScrollOffsetY(std::clamp(fraction, 0.0f, 1.0f) * getMaxOffsetSize().height);
}

// Content smaller than the view may stand anywhere within it.
Size QXScrollView::withinContent(const Size& offset) const {
    const Size max = getMaxOffsetSize();
    return {std::clamp(offset.width, std::min(max.width, 0.0f), std::max(max.width, 0.0f)),
            std::clamp(offset.height, std::min(max.height, 0.0f), std::max(max.height, 0.0f))};
}

Point QXScrollView::positionFor(const Size& offset) const {
    Point target{basePosition.x - offset.width, basePosition.y - offset.height};
    if (overScrollEnabled) return target;
    const Size max = getMaxOffsetSize();
    if (offset.width > max.width) target.x = basePosition.x - max.width;
    if (offset.height > max.height) target.y = basePosition.y - max.height;
    if (offset.width < 0) target.x = basePosition.x;
    if (offset.height < 0) target.y = basePosition.y;
    return target;
}

bool QXScrollView::updateContainerPosition(const Size& wanted, bool animated) {
    const Size offset = bounceEnabled || endless ? wanted : withinContent(wanted);
    if (animated) {
        moveContainer(offset, kMoveTag, &QXScrollView::finishSlide);
        scrollOffset = offset;
        moving = true;
        tellSlideBegan();
        return true;
    }
    if (moving || (bouncing && offset == scrollOffset)) return false;
    if (bouncing) {  // a place of its own ends the spring back
        container->stopActionByTag(kBounceTag);
        unschedule(&QXScrollView::bounceTimeIsOver);
        scrollOffset = offset;
        finishBounce();
        return true;
    }
    container->setPosition(positionFor(offset));
    scrollOffset = offset;
    tellScrolled();
    return true;
}

void QXScrollView::moveContainer(const Size& offset, int tag, void (QXScrollView::*then)()) {
    container->stopActionByTag(tag);
    auto* move = engine::MoveTo::create(bounceAnimateTime, positionFor(offset));
    auto* motion = engine::Sequence::create({engine::EaseOut::create(move, bounceEaseOutCoefficient),
                                             engine::Call::create(engine::Callback<void()>(this, then))});
    motion->setTag(tag);
    container->runAction(motion);
}

void QXScrollView::shiftMotion(float growth) {
    if (growth == 0 || !(direction & VERTICAL) || (!moving && !bouncing)) return;
    container->setPositionY(container->getPositionY() - growth);
    scrollOffset.height += growth;
    if (moving) moveContainer(scrollOffset, kMoveTag, &QXScrollView::finishSlide);
    if (bouncing) springTo(withinContent(scrollOffset));
}

void QXScrollView::finishSlide() {
    moving = false;
    updateOffset();
    tellSlideEnded();
}

// ---- Listeners

template <class Call>
void QXScrollView::tell(Call&& call) {
    const engine::Ref<QXScrollView> alive(this);
    listeners.each(call);
}
void QXScrollView::tellScrolled() {
    tell([this](auto* listener) { listener->scrollViewDidScroll(this); });
}
void QXScrollView::tellSlideBegan() {
    tell([this](auto* listener) { listener->scrollViewSlideBegan(this); });
}
void QXScrollView::tellSlideEnded() {
    tell([this](auto* listener) { listener->scrollViewSlideEnded(this); });
}

// ---- One touch

bool QXScrollView::isSliding() const {
    return std::abs(slideSpeed) >= kStandstill || bouncing;
}

bool QXScrollView::touchBegan(Touch* touch, Event* event) {
    if (isTouching()) return false;
    const Point location = touch->getLocation();
    if (!getBoundingBox().containsPoint(getParent() ? getParent()->convertToNodeSpace(location) : location))
        return false;
    if (isSliding()) {
        slideSpeed = 0;
        unscheduleUpdate();
        tellSlideEnded();
    }
    updateOffset();
    touchId = touch->getId();
    touchCameByFlag = isTouchEnabled();
    lastTouchPoint = location;
    touchLog.assign(1, {location, 0});
    tell([&](auto* listener) { listener->scrollViewTouchBegan(touch, event); });
    if (!follows(touch)) return false;  // a listener made the view give it up
    schedule(&QXScrollView::updateTouchedPt, PREV_POINT_STORE_INTERVAL);
    return true;
}

void QXScrollView::updateTouchedPt(float seconds) {
    // Something opened over the view and switched its touches off: the finger's end will not come.
    if (touchCameByFlag && !isTouchEnabled()) return raiseForceCancelledEvent();
    touchLog.push_front({lastTouchPoint, seconds});
    if (touchLog.size() > TOUCH_LOG_SIZE) touchLog.pop_back();
}

void QXScrollView::touchMoved(Touch* touch, Event* event) {
    if (!follows(touch)) return;
    bool allowed = true;
    tell([&](auto* listener) { allowed = listener->scrollViewTouchWillMove(touch, event) && allowed; });
    if (!follows(touch)) return;
    if (allowed) {
        const Point way = touch->getPreviousLocation() - touch->getLocation();
        setOffsetSize(&scrollOffset, scrollOffset.width + way.x, scrollOffset.height + way.y);
        updateOffset();
    }
    lastTouchPoint = touch->getLocation();
    tell([&](auto* listener) { listener->scrollViewTouchMoved(touch, event); });
}

bool QXScrollView::springBackIfPulled() {
    unschedule(&QXScrollView::updateTouchedPt);
    if (!isOverScroll()) return false;
    executeBounceAction(true);
    return true;
}

void QXScrollView::touchEnded(Touch* touch, Event* event) {
    if (!follows(touch)) return;
    if (!springBackIfPulled()) executeSlideAction(calcSlideOffset(touch->getLocation()));
    tell([&](auto* listener) { listener->scrollViewTouchEnded(touch, event); });
    touchId = INVALID_TOUCH_ID;
}

void QXScrollView::touchCancelled(Touch* touch, Event* event) {
    if (!follows(touch)) return;
    springBackIfPulled();
    tell([&](auto* listener) { listener->scrollViewTouchCancelled(touch, event); });
    touchId = INVALID_TOUCH_ID;
}

void QXScrollView::raiseForceCancelledEvent() {
    springBackIfPulled();
    tell([](auto* listener) { listener->scrollViewTouchForceCancelled(); });
    touchId = INVALID_TOUCH_ID;
}

// ---- Sets of touches

void QXScrollView::touchesBegan(const TouchSet& touches, Event* event) {
    if (isTouching()) raiseForceCancelledEvent();
    Touch* first = touches.anyObject();
    if (first) touchBegan(first, event);
}

void QXScrollView::touchesMoved(const TouchSet& touches, Event* event) {
    if (Touch* touch = findTouch(touches, touchId)) touchMoved(touch, event);
}

void QXScrollView::touchesEnded(const TouchSet& touches, Event* event) {
    if (Touch* touch = findTouch(touches, touchId)) touchEnded(touch, event);
}

void QXScrollView::touchesCancelled(const TouchSet& touches, Event* event) {
    if (Touch* touch = findTouch(touches, touchId)) touchCancelled(touch, event);
}

// ---- Sliding

Point QXScrollView::calcSlideOffset(const Point& releasePoint) const {
    if (touchLog.empty()) return {};
    const Point way = touchLog.back().point - releasePoint;
    float seconds = PREV_POINT_STORE_INTERVAL;
    for (std::size_t i = 0; i + 1 < touchLog.size(); ++i) seconds += touchLog[i].elapsed;
    return way * (1 / std::max(seconds / PREV_POINT_STORE_INTERVAL, 1.0f));
}

void QXScrollView::executeSlideAction(const Point& velocity) {
    unscheduleUpdate();
    if (direction == NONE) return;
    if (direction != BOTH) {
        const float speed = direction == HORIZONTAL ? velocity.x : velocity.y;
        if (std::abs(speed) <= swipeThreshold) return;
        slideSpeed = speed * slideCoefficient;
    }
    tellSlideBegan();
    updateOffset();
    scheduleUpdate();
}

void QXScrollView::stopSlide() {
    if (bouncing || slideSpeed == 0) return;
    slideSpeed = 0;
    unscheduleUpdate();
    tellSlideEnded();
}

void QXScrollView::update(float) {
    if (bouncing) return tellScrolled();
    const float loss = std::abs(slideSpeed) < SLIDE_VALUE_MORE_SLOW ? slideFriction / 2 : slideFriction;
    slideSpeed += slideSpeed > 0 ? -loss : loss;

    const bool pulled = isOverScroll();
    const Size max = getMaxOffsetSize(), view = getContentSize();
    const bool farBeyond =
        pulled && (direction == VERTICAL ? isFarBeyond(scrollOffset.height, max.height, view.height)
                                         : isFarBeyond(scrollOffset.width, max.width, view.width));
    if (farBeyond || std::abs(slideSpeed) <= 2 * slideFriction) {
        slideSpeed = 0;
        unscheduleUpdate();
        if (pulled) {
            updateOffset();
            return executeBounceAction(false);
        }
        tellSlideEnded();
    }
    setOffsetSize(&scrollOffset, scrollOffset.width + slideSpeed, scrollOffset.height + slideSpeed);
    updateOffset();
}

// ---- Springing back

// Content that rests exactly at its far edge counts, too: it springs to where it is.
bool QXScrollView::isOverScroll() const {
    if (!bounceEnabled || (direction != VERTICAL && direction != HORIZONTAL)) return false;
    const float fraction = direction == VERTICAL ? getScrollPerY() : getScrollPerX();
    return fraction < 0 || fraction >= 1;
}

void QXScrollView::executeBounceAction(bool notify) {
    if (!bounceEnabled) return;
    const Size target = withinContent(scrollOffset);
    springTo(target);
    setOffsetSize(&scrollOffset, target.width, target.height);
    bouncing = true;
    if (notify) tellSlideBegan();
    scheduleUpdate();
}

void QXScrollView::springTo(const Size& offset) {
    moveContainer(offset, kBounceTag, &QXScrollView::finishBounce);
    scheduleOnce(&QXScrollView::bounceTimeIsOver, bounceAnimateTime);
}

void QXScrollView::finishBounce() {
    bouncing = false;
    updateOffset();
    if (isSliding()) return;  // a flick caught the content on its way back and carries on now
    unscheduleUpdate();
    tellSlideEnded();
}

// ---- Stage

void QXScrollView::visit() {
    if (!isVisible()) return;
    if (clippingDisabled) return engine::Layer::visit();
    const Size size = getContentSize(), scale = getWorldScale();
    pushTransform();
    engine::View::shared().enableScissor(
        {convertToWorldSpace(Point()), {size.width * scale.width, size.height * scale.height}});
    visitChildrenBehind();
    draw();
    visitChildrenInFront();
    engine::View::shared().disableScissor();
    popTransform();
}

// The gesture that was under way when the view left the stage has no end.
void QXScrollView::enterFinished() {
    if (isTouching()) raiseForceCancelledEvent();
}

void QXScrollView::cleanUp() {
    engine::Layer::cleanUp();
    // The motions have ended without their last step.
    if (moving || bouncing) container->setPosition(positionFor(scrollOffset));
    moving = bouncing = false;
    slideSpeed = 0;
}

}  // namespace tamselApp::ui
