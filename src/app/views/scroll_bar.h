// A scroll bar for QVScrollView, and a listener that gives the quest, room and shop lists the same scrolling
// behaviour. The listener shows the scroll bar while a list is touched or scrolling.
#pragma once

#include "app/views/scroll_view.h"

// An invisible marker that follows the view's scroll position. Its children are the visible scroll bar. Add
// the marker to the view, not to the view's container.
class QVScrollBar : public engine::Layer, public QVScrollEventListener {
public:
    static QVScrollBar* create(QVScrollView* view);

    void setPointX(float x) { setPositionX(x); }
    void setPointY(float y) { setPositionY(y); }
    // These functions set the margins at the top and bottom of a vertical track.
    void setTopMargin(float margin) { mTopMargin = margin; }
    void setBottomMargin(float margin) { mBottomMargin = margin; }

    void scrollViewDidScroll(QVScrollView* view) override;

private:
    float mTopMargin = 0, mBottomMargin = 0;
};

class ZQScrollEventDelegate : public QVScrollEventListener {
public:
    // Gives a view the common scrolling behaviour and a scroll bar, and listens to the view's events. Build
    // the view first.
    void adoptScrollView(QVScrollView* view);
    // Replaces the view's scroll bar with a new one. Only the newest scroll bar is shown, so call this if
    // another list has created one in the meantime.
    static void renewScrollBar(QVScrollView* view);

    static void setScrollViewConfiguration(QVScrollView* view);
    // Creates a scroll bar whose length depends on the length of the content. Create a new one whenever the
    // list has been rebuilt.
    static QVScrollBar* makeQVScrollBar(QVScrollView* view);
    // Fades the newest scroll bar in or out, no matter which list it belongs to.
    static void fadeAnimation(bool show);

    void scrollViewDidScroll(QVScrollView* view) override { mIsScrolled = true; }
    void scrollViewTouchBegan(engine::Touch* touch, engine::Event* event) override { fadeAnimation(true); }
    void scrollViewTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void scrollViewTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void scrollViewSlideBegan(QVScrollView* view) override;
    void scrollViewSlideEnded(QVScrollView* view) override;

private:
    void hideBarAfterScrolling();

    bool mIsScrolled = false, mIsShown = false, mIsSliding = false;
};
