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
        self.scrollView = view;
        self.barNode = bar;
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
    topMargin = margin;
    place();
}
void QXScrollBar::setBottomMargin(float margin) {
    bottomMargin = margin;
    place();
}
void QXScrollBar::setScrollValue(float length) {
    scrollValue = length;
    scrollValueSet = true;
    place();
}
void QXScrollBar::setMinPosition(float position) {
    minPosition = position;
    minPositionSet = true;
    place();
}

float QXScrollBar::getScrollValue() const {
    if (axis() != QXScrollView::VERTICAL && axis() != QXScrollView::HORIZONTAL) return 0;
    const engine::Size size = view()->getContentSize();
    const float whole = scrollValueSet                     ? scrollValue
                        : axis() == QXScrollView::VERTICAL ? size.height
                                                           : size.width;
    return whole - topMargin - bottomMargin;
}

float QXScrollBar::getMinPosition() const {
    return bottomMargin + (minPositionSet ? minPosition : 0);
}
float QXScrollBar::getMaxPosition() const {
    return getMinPosition() + getScrollValue() - topMargin;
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
    barTouchEnabled = true;
    barTouchScale = scale;
}

Rect QXScrollBar::touchArea() const {
    Rect area = barNode->getBoundingBox();
    area.origin = convertToWorldSpace(area.origin);
    const auto widen = [this](float& origin, float& extent) {
        origin -= extent * (barTouchScale - 1) / 2;
        extent *= barTouchScale;
    };
    if (axis() == QXScrollView::VERTICAL) widen(area.origin.x, area.size.width);
    if (axis() == QXScrollView::HORIZONTAL) widen(area.origin.y, area.size.height);
    return area;
}

bool QXScrollBar::touchBegan(Touch* touch, Event*) {
    barReleased = !barTouchEnabled || !touchArea().containsPoint(touch->getLocation());
    lastTouchWasOnBar = !barReleased;
    if (!barReleased && autoFadeOut) initBarNodeAlpha();
    return true;
}

void QXScrollBar::touchMoved(Touch* touch, Event*) {
    const float track = getScrollValue();
    if (barReleased || track <= 0) return;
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
    barReleased = true;
    scheduleUpdate();
}

void QXScrollBar::touchCancelled(Touch*, Event*) {
    barReleased = true;
}

void QXScrollBar::touchesBegan(const TouchSet& touches, Event* event) {
    Touch* first = touches.anyObject();
    if (first && touchBegan(first, event)) touchId = first->getId();
}
void QXScrollBar::touchesMoved(const TouchSet& touches, Event* event) {
    if (Touch* touch = touches.findTouch(touchId)) touchMoved(touch, event);
}
void QXScrollBar::touchesEnded(const TouchSet& touches, Event* event) {
    Touch* touch = touches.findTouch(touchId);
    if (!touch) return;
    touchId = INVALID_TOUCH_ID;
    touchEnded(touch, event);
}
void QXScrollBar::touchesCancelled(const TouchSet& touches, Event* event) {
    Touch* touch = touches.findTouch(touchId);
    if (!touch) return;
    touchId = INVALID_TOUCH_ID;
    touchCancelled(touch, event);
}

// ---- Fading

void QXScrollBar::enableAutoFadeOut(float duration, float delay) {
    autoFadeOut = true;
    fadeDuration = duration;
    fadeDelay = delay;
    initBarNodeAlpha();
}

void QXScrollBar::disableAutoFadeOut() {
    autoFadeOut = false;
    unscheduleUpdate();
}

void QXScrollBar::initBarNodeAlpha() {
    if (auto* tinted = dynamic_cast<engine::Tinted*>(barNode)) {
        barNode->stopAllActions();
        tinted->setOpacity(255);
    }
    scheduleUpdate();
}

void QXScrollBar::scrollViewTouchBegan(Touch*, Event*) {
    if (autoFadeOut) initBarNodeAlpha();
}

bool QXScrollBar::isViewBusy() const {
    return view() && (view()->isSliding() || view()->isTouching() || view()->isMoving());
}

void QXScrollBar::update(float) {
    if (!autoFadeOut || fadeScheduled || isViewBusy()) return;
    fadeScheduled = true;
    scheduleOnce(&QXScrollBar::fadeOut, fadeDelay);
}

void QXScrollBar::fadeOut(float) {
    fadeScheduled = false;
    if (!autoFadeOut || isViewBusy() || !barReleased) return;
    barNode->runAction(engine::FadeTo::create(fadeDuration, 0));
    unscheduleUpdate();
}

void QXScrollBar::cleanUp() {
    engine::Layer::cleanUp();
    fadeScheduled = false;  // the timer has just been removed
}

}  // namespace tamselApp::ui
