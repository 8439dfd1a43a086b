#include "framework/media/ui/scroll_bar.h"

#include <algorithm>

#include "engine/scene/interval_actions.h"

namespace tamselApp::ui {

using engine::Event;
using engine::Point;
using engine::Rect;
using engine::Touch;
using engine::TouchSet;

QXScrollBar* QXScrollBar::create(QXScrollView* view, engine::Node* bar) {
    if (!view || !bar) return nullptr;
    return engine::createWith<QXScrollBar>([&](QXScrollBar& self) {
        if (!self.init()) return false;
        self.scrollView_ = view;
        self.barNode_ = bar;
        view->registerEventHandler(&self);
        self.addChild(bar);
        self.setTouchMode(engine::TouchMode::AllAtOnce);
        self.setTouchEnabled(true);
        if (view->direction == QXScrollView::VERTICAL) self.setPointX(view->getContentSize().width);
        if (view->direction == QXScrollView::HORIZONTAL) self.setPointY(0);
        self.place();
        return true;
    });
}

// ---- The track

void QXScrollBar::setTopMargin(float margin) {
    topMargin_ = margin;
    place();
}
void QXScrollBar::setBottomMargin(float margin) {
    bottomMargin_ = margin;
    place();
}
void QXScrollBar::setScrollValue(float length) {
    scrollValue_ = length;
    scrollValueSet_ = true;
    place();
}
void QXScrollBar::setMinPosition(float position) {
    minPosition_ = position;
    minPositionSet_ = true;
    place();
}

float QXScrollBar::getScrollValue() const {
    if (axis() != QXScrollView::VERTICAL && axis() != QXScrollView::HORIZONTAL) return 0;
    const engine::Size size = view()->getContentSize();
    const float whole = scrollValueSet_                    ? scrollValue_
                        : axis() == QXScrollView::VERTICAL ? size.height
                                                           : size.width;
    return whole - topMargin_ - bottomMargin_;
}

float QXScrollBar::getMinPosition() const {
    return bottomMargin_ + (minPositionSet_ ? minPosition_ : 0);
}
float QXScrollBar::getMaxPosition() const {
    return getMinPosition() + getScrollValue() - topMargin_;
}

void QXScrollBar::scrollViewDidScroll(QXScrollView*) {
    const auto along = [this](float fraction) {
        return getMinPosition() + std::clamp(fraction, 0.0f, 1.0f) * getScrollValue();
    };
    if (axis() == QXScrollView::VERTICAL) setPointY(along(view()->getScrollPerY()));
    if (axis() == QXScrollView::HORIZONTAL) setPointX(along(view()->getScrollPerX()));
}

// ---- Dragging the bar

void QXScrollBar::enableBarTouch(float scale) {
    barTouchEnabled_ = true;
    barTouchScale_ = scale;
}

Rect QXScrollBar::touchArea() const {
    Rect area = barNode_->getBoundingBox();
    area.origin = convertToWorldSpace(area.origin);
    const auto widen = [this](float& origin, float& extent) {
        origin -= extent * (barTouchScale_ - 1) / 2;
        extent *= barTouchScale_;
    };
    if (axis() == QXScrollView::VERTICAL) widen(area.origin.x, area.size.width);
    if (axis() == QXScrollView::HORIZONTAL) widen(area.origin.y, area.size.height);
    return area;
}

bool QXScrollBar::touchBegan(Touch* touch, Event*) {
    barReleased_ = !barTouchEnabled_ || !touchArea().containsPoint(touch->getLocation());
    leadsView_ = !barReleased_;
    if (!barReleased_ && autoFadeOut_) initBarNodeAlpha();
    return true;
}

void QXScrollBar::touchMoved(Touch* touch, Event*) {
    const float track = getScrollValue();
    if (barReleased_ || track <= 0) return;
    const Point moved = getPosition() + touch->getDelta();
    const auto fractionAt = [&](float place) {
        return std::clamp((place - getMinPosition()) / track, 0.0f, 1.0f);
    };
    if (axis() == QXScrollView::VERTICAL)
        view()->setScrollPerY(fractionAt(moved.y));
    else
        view()->setScrollPerX(fractionAt(moved.x));
}

void QXScrollBar::touchEnded(Touch*, Event*) {
    barReleased_ = true;
    scheduleUpdate();
}

void QXScrollBar::touchCancelled(Touch*, Event*) {
    barReleased_ = true;
}

void QXScrollBar::touchesBegan(const TouchSet& touches, Event* event) {
    Touch* first = touches.anyObject();
    if (first && touchBegan(first, event)) touchId_ = first->getId();
}
void QXScrollBar::touchesMoved(const TouchSet& touches, Event* event) {
    if (Touch* touch = touches.findTouch(touchId_)) touchMoved(touch, event);
}
void QXScrollBar::touchesEnded(const TouchSet& touches, Event* event) {
    Touch* touch = touches.findTouch(touchId_);
    if (!touch) return;
    touchId_ = INVALID_TOUCH_ID;
    touchEnded(touch, event);
}
void QXScrollBar::touchesCancelled(const TouchSet& touches, Event* event) {
    Touch* touch = touches.findTouch(touchId_);
    if (!touch) return;
    touchId_ = INVALID_TOUCH_ID;
    touchCancelled(touch, event);
}

// ---- Fading

void QXScrollBar::enableAutoFadeOut(float duration, float delay) {
    autoFadeOut_ = true;
    fadeDuration_ = duration;
    fadeDelay_ = delay;
    initBarNodeAlpha();
}

void QXScrollBar::disableAutoFadeOut() {
    autoFadeOut_ = false;
    unscheduleUpdate();
}

void QXScrollBar::initBarNodeAlpha() {
    if (auto* tinted = dynamic_cast<engine::Tinted*>(barNode_)) {
        barNode_->stopAllActions();
        tinted->setOpacity(255);
    }
    scheduleUpdate();
}

void QXScrollBar::scrollViewTouchBegan(Touch*, Event*) {
    if (autoFadeOut_) initBarNodeAlpha();
}

bool QXScrollBar::isViewBusy() const {
    return view() && (view()->isSliding() || view()->isTouching() || view()->isMoving());
}

void QXScrollBar::update(float) {
    if (!autoFadeOut_ || fadeScheduled_ || isViewBusy()) return;
    fadeScheduled_ = true;
    scheduleOnce(&QXScrollBar::fadeOut, fadeDelay_);
}

void QXScrollBar::fadeOut(float) {
    fadeScheduled_ = false;
    if (!autoFadeOut_ || isViewBusy() || !barReleased_) return;
    barNode_->runAction(engine::FadeTo::create(fadeDuration_, 0));
    unscheduleUpdate();
}

void QXScrollBar::cleanUp() {
    engine::Layer::cleanUp();
    fadeScheduled_ = false;  // its timer is gone
}

}  // namespace tamselApp::ui
