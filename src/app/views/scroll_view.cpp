#include "app/views/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "app/widgets/screen.h"
#include "engine/draw/view.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "framework/core/platform/log.h"
#include "framework/media/ui/list_geometry.h"

using namespace engine;
using tamselApp::ui::fractionOf, tamselApp::ui::isFarBeyond;
using Listener = QVScrollEventListener;

namespace {

constexpr tamselBase::ModuleLog logDebug{"QVScrollView", 3};

}  // namespace

QVScrollView* QVScrollView::create(const Size& viewSize, const Size& containerSize) {
    return createWith<QVScrollView>(
        [&](QVScrollView& view) { return view.initWithSize(viewSize, containerSize); });
}

bool QVScrollView::initWithSize(const Size& viewSize, const Size& containerSize) {
    setContentSize(viewSize);
    mContainer = screen::add(this, Layer::create(), {.anchor = screen::kBottomLeft});
    mContainer->setIgnoreAnchorPointForPosition(false);
    setContainerSize(containerSize);
    setTouchMode(TouchMode::AllAtOnce);
    setTouchEnabled(true);
    return true;
}

void QVScrollView::setContainerSize(const Size& size) {
    const Size view = getContentSize();
    mContainer->setContentSize({std::max(size.width, view.width), std::max(size.height, view.height)});
}

void QVScrollView::buildScrollView() {
    mBasePosition = mContainer->getPosition();
    const Size greatest = getMaxOffsetSize();
    const bool right = mInitialPosition == kTopRight || mInitialPosition == kBottomRight;
    const bool top = mInitialPosition == kTopLeft || mInitialPosition == kTopRight;
    updateContainerPosition({right ? greatest.width : 0, top ? greatest.height : 0}, false);
}

template <class... Parameters, class... Arguments>
void QVScrollView::tell(void (Listener::*event)(Parameters...), Arguments... arguments) {
    mListeners.each([&](Listener* listener) { (listener->*event)(arguments...); });
}

void QVScrollView::visit() {
    if (!isVisible()) return;
    if (mIsClippingDisabled) return Layer::visit();
    View::shared().enableScissor(getNodeToWorldTransform().apply(Rect({}, getContentSize())));
    Layer::visit();
    View::shared().disableScissor();
}

// ---- Offsets

Size QVScrollView::getMaxOffsetSize() const {
    const Size content = mContainer->getContentSize(), view = getContentSize();
    return {content.width - view.width, content.height - view.height};
}

Size QVScrollView::getShownOffset() const {
    const Point way = mBasePosition - mContainer->getPosition();
    return {way.x, way.y};
}

void QVScrollView::setOffsetSize(Size& size, float x, float y) const {
    if (mIsMoving) return;
    if (mDirection & kVertical) size.height = y;
    if (mDirection & kHorizontal) size.width = x;
}

void QVScrollView::setScrollOffsetX(float x) {
    setOffsetSize(mScrollOffset, std::min(x, getMaxOffsetSize().width), mScrollOffset.height);
    updateOffset();
}

void QVScrollView::setScrollOffsetY(float y) {
    setOffsetSize(mScrollOffset, mScrollOffset.width, std::min(y, getMaxOffsetSize().height));
    updateOffset();
}

float QVScrollView::getScrollPerX() const {
    return fractionOf(mScrollOffset.width, getMaxOffsetSize().width);
}

float QVScrollView::getScrollPerY() const {
    return fractionOf(mScrollOffset.height, getMaxOffsetSize().height);
}

void QVScrollView::setScrollPerX(float fraction) {
    setScrollOffsetX(std::clamp(fraction, 0.0f, 1.0f) * getMaxOffsetSize().width);
}

void QVScrollView::setScrollPerY(float fraction) {
    setScrollOffsetY(std::clamp(fraction, 0.0f, 1.0f) * getMaxOffsetSize().height);
}

void QVScrollView::scrollBy(const Point& way) {
    setOffsetSize(mScrollOffset, mScrollOffset.width + way.x, mScrollOffset.height + way.y);
    updateOffset();
}

// ---- Placing and moving the container

Point QVScrollView::positionFor(const Size& offset) const {
    return mBasePosition - Point{offset.width, offset.height};
}

void QVScrollView::updateContainerPosition(const Size& offset, bool animated) {
    if (mIsMoving) return;
    mScrollOffset = offset;
    if (animated) {
        moveContainer(offset, &QVScrollView::finishSlide);
        mIsMoving = true;
        tell(&Listener::scrollViewSlideBegan, this);
    } else {
        mContainer->setPosition(positionFor(offset));
        tell(&Listener::scrollViewDidScroll, this);
    }
}

void QVScrollView::moveContainer(const Size& offset, void (QVScrollView::*then)()) {
    FiniteAction* const move =
        EaseOut::create(MoveTo::create(mActionDuration, positionFor(offset)), mEaseRate);
    mContainer->runAction(Sequence::create({move, screen::call([this, then] { (this->*then)(); })}));
}

void QVScrollView::stopMove() {
    if (!std::exchange(mIsMoving, false)) return;
    mContainer->stopAllActions();
    mScrollOffset = getShownOffset();
}

void QVScrollView::finishSlide() {
    mIsMoving = false;
    finishBounce();
}

// ---- Springing back

bool QVScrollView::isOverScroll() const {
    if (mDirection != kVertical && mDirection != kHorizontal) return false;
    const float fraction = mDirection == kVertical ? getScrollPerY() : getScrollPerX();
    return fraction < 0 || fraction >= 1;
}

void QVScrollView::executeBounceAction(bool notify) {
    if (!mIsBounceEnabled) return;
    const Size greatest = getMaxOffsetSize();
    const auto within = [](float offset, float most) { return std::max(0.0f, std::min(offset, most)); };
    const Size target{within(mScrollOffset.width, greatest.width),
                      within(mScrollOffset.height, greatest.height)};
    moveContainer(target, &QVScrollView::finishBounce);
    setOffsetSize(mScrollOffset, target.width, target.height);
    scheduleOnce(&QVScrollView::bounceTimeIsOver, mActionDuration);
    if (notify) tell(&Listener::scrollViewSlideBegan, this);
}

void QVScrollView::finishBounce() {
    updateOffset();
    tell(&Listener::scrollViewSlideEnded, this);
}

// ---- Sliding

bool QVScrollView::isSliding() const {
    constexpr float kStandstill = 0.00001f;
    return std::abs(mVelocity) >= kStandstill;
}

void QVScrollView::executeSlideAction(const Point& flick) {
    stopSlide();
    if (mDirection == kNone) return;
    if (mDirection != kBoth) {
        const float length = mDirection == kVertical ? flick.y : flick.x;
        if (std::abs(length) <= mFlickThreshold) return;
        mVelocity = length * mVelocityFactor;
    }
    tell(&Listener::scrollViewSlideBegan, this);
    updateOffset();
    scheduleUpdate();
}

void QVScrollView::stopSlide() {
    mVelocity = 0;
    unscheduleUpdate();
}

bool QVScrollView::isFarBeyondEdge() const {
    const Size greatest = getMaxOffsetSize(), view = getContentSize();
    if (mDirection == kVertical) return isFarBeyond(mScrollOffset.height, greatest.height, view.height);
    return mDirection == kHorizontal && isFarBeyond(mScrollOffset.width, greatest.width, view.width);
}

void QVScrollView::update(float) {
    constexpr float kSlow = 5;  // below this speed it loses half as much
    const float loss = std::abs(mVelocity) < kSlow ? mDecay / 2 : mDecay;
    mVelocity += mVelocity > 0 ? -loss : loss;

    const bool spent = std::abs(mVelocity) <= 2 * mDecay;
    if (spent ? isOverScroll() : isFarBeyondEdge()) {
        if (!spent) logDebug("exec unschedule");
        stopSlide();
        updateOffset();
        executeBounceAction(false);
        return;
    }
    if (spent) {
        stopSlide();
        tell(&Listener::scrollViewSlideEnded, this);
    }
    scrollBy({mVelocity, mVelocity});
}

// ---- One touch

bool QVScrollView::touchBegan(Touch* touch, Event* event) {
    constexpr float kSampleInterval = 1.0f / 30;
    if (mIsTouching) return false;
    const bool caught = isSliding();
    if (caught) {
        stopSlide();
        tell(&Listener::scrollViewSlideEnded, this);
    }
    updateOffset();
    if (!Rect({}, getContentSize()).containsPoint(convertTouchToNodeSpace(touch))) {
        // A slide that was caught beyond an edge has no touch whose end would bring it back.
        if (caught && isOverScroll()) executeBounceAction(true);
        return false;
    }

    mIsTouching = true;
    mTouchPoint = mSampledTouchPoint = touch->getLocation();
    schedule(&QVScrollView::sampleTouchPoint, kSampleInterval);
    tell(&Listener::scrollViewTouchBegan, touch, event);
    return true;
}

void QVScrollView::touchMoved(Touch* touch, Event* event) {
    bool agreed = true;
    mListeners.each(
        [&](Listener* listener) { agreed = agreed && listener->scrollViewTouchWillMove(touch, event); });
    if (!agreed) return;
    scrollBy(touch->getPreviousLocation() - touch->getLocation());
    mTouchPoint = touch->getLocation();
    tell(&Listener::scrollViewTouchMoved, touch, event);
}

bool QVScrollView::letGo() {
    unschedule(&QVScrollView::sampleTouchPoint);
    if (!mIsBounceEnabled || !isOverScroll()) return false;
    executeBounceAction(true);
    return true;
}

void QVScrollView::touchEnded(Touch* touch, Event* event) {
    if (!letGo()) executeSlideAction(mSampledTouchPoint - touch->getLocation());
    tell(&Listener::scrollViewTouchEnded, touch, event);
    mIsTouching = false;
}

void QVScrollView::touchCancelled(Touch* touch, Event* event) {
    letGo();
    tell(&Listener::scrollViewTouchCancelled, touch, event);
    mIsTouching = false;
}

void QVScrollView::raiseForceCancelledEvent() {
    letGo();
    tell(&Listener::scrollViewTouchForceCancelled);
    mIsTouching = false;
    mTouchId = kNoTouch;
}

// The gesture that was under way when the view left the stage has no end.
void QVScrollView::enterFinished() {
    Layer::enterFinished();
    if (mIsTouching) raiseForceCancelledEvent();
}

// ---- Sets of touches: the newest finger is followed.

void QVScrollView::touchesBegan(const TouchSet& touches, Event* event) {
    if (mTouchId != kNoTouch) raiseForceCancelledEvent();
    Touch* const touch = touches.anyObject();
    if (touch && touchBegan(touch, event)) mTouchId = touch->getId();
}

void QVScrollView::touchesMoved(const TouchSet& touches, Event* event) {
    if (Touch* const touch = touches.findTouch(mTouchId)) touchMoved(touch, event);
}

void QVScrollView::touchesEnded(const TouchSet& touches, Event* event) {
    Touch* const touch = touches.findTouch(mTouchId);
    if (!touch) return;
    touchEnded(touch, event);
    mTouchId = kNoTouch;
}

void QVScrollView::touchesCancelled(const TouchSet& touches, Event* event) {
    Touch* const touch = touches.findTouch(mTouchId);
    if (!touch) return;
    touchCancelled(touch, event);
    mTouchId = kNoTouch;
}
