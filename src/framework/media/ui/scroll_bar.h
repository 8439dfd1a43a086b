// The bar beside a scroll view: follows it, fades out when nothing moves, and can be dragged to scroll.
#pragma once

#include "framework/media/ui/scroll_view.h"

namespace tamselApp::ui {

class QXScrollBar : public engine::Layer, public QXScrollEventListener {
public:
    static constexpr int INVALID_TOUCH_ID = -1;

    // Null without a view or a bar picture. The bar may outlive its view; it then stands still.
    static QXScrollBar* create(QXScrollView* view, engine::Node* bar);

    void setPointX(float x) { setPositionX(x); }
    void setPointY(float y) { setPositionY(y); }
    // Track kept free at the far and at the near end, in points.
    void setTopMargin(float margin);
    void setBottomMargin(float margin);
    // A track length of its own in place of the view's size, and a further shift of its start.
    void setScrollValue(float length);
    void setMinPosition(float position);
    // Length of the track; 0 when the view scrolls in no or in both directions.
    float getScrollValue() const;
    float getMinPosition() const;
    float getMaxPosition() const;

    // Fades out within `duration` seconds, `delay` seconds after the last movement.
    void enableAutoFadeOut(float duration, float delay = 0);
    void disableAutoFadeOut();
    // The bar can be dragged; across the track its touch area is `scale` times as wide as the bar.
    void enableBarTouch(float scale);
    void disableBarTouch() { barTouchEnabled = false; }
    // Shows the bar in full.
    void initBarNodeAlpha();

    void scrollViewDidScroll(QXScrollView* view) override;
    bool scrollViewTouchWillMove(engine::Touch*, engine::Event*) override { return barReleased; }
    void scrollViewTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchCancelled(engine::Touch*, engine::Event*) override {}
    // The finger that led the bar throws nothing.
    void scrollViewTouchEnded(engine::Touch*, engine::Event*) override {
        if (lastTouchWasOnBar && view()) view()->stopSlide();
    }

    void update(float seconds) override;
    void cleanUp() override;
    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void touchCancelled(engine::Touch* touch, engine::Event* event) override;
    void touchesBegan(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesMoved(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesEnded(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesCancelled(const engine::TouchSet& touches, engine::Event* event) override;

private:
    // Null once it is gone.
    QXScrollView* view() const { return isListening() ? scrollView : nullptr; }
    QXScrollView::DIRECTION axis() const { return view() ? view()->direction : QXScrollView::NONE; }
    bool isViewBusy() const;
    engine::Rect touchArea() const;
    void place() { scrollViewDidScroll(scrollView); }
    void fadeOut(float seconds);

    engine::Node* barNode = nullptr;  // a child
    QXScrollView* scrollView = nullptr;
    bool barTouchEnabled = false, barReleased = true;
    bool lastTouchWasOnBar = false;  // since the last touch began, and still when the view hears of its end
    float barTouchScale = 1;
    float topMargin = 0, bottomMargin = 0;
    float scrollValue = 0, minPosition = 0;
    bool scrollValueSet = false, minPositionSet = false;
    bool autoFadeOut = false, fadeScheduled = false;
    float fadeDuration = 0, fadeDelay = 1;
    int touchId = INVALID_TOUCH_ID;
};

}  // namespace tamselApp::ui
