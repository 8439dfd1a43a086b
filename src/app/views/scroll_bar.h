// The bar beside a QVScrollView, and the listener that gives the lists of quests, rooms and shop their common
// feel and shows their bar while they scroll.
#pragma once

#include "app/views/scroll_view.h"

// A marker that follows the view; what shows are its children. It belongs into the view itself.
class QVScrollBar : public engine::Layer, public QVScrollEventListener {
public:
    static QVScrollBar* create(QVScrollView* view);

    void setPointX(float x) { setPositionX(x); }
    void setPointY(float y) { setPositionY(y); }
    // Kept free at the ends of a vertical track.
    void setTopMargin(float margin) { mTopMargin = margin; }
    void setBottomMargin(float margin) { mBottomMargin = margin; }

    void scrollViewDidScroll(QVScrollView* view) override;

private:
    float mTopMargin = 0, mBottomMargin = 0;
};

class ZQScrollEventDelegate : public QVScrollEventListener {
public:
    // Gives a built view the feel and the bar, and listens to it.
    void adoptScrollView(QVScrollView* view);
    // In the place of the view's last bar, which no longer shows once another list has made one.
    static void renewScrollBar(QVScrollView* view);

    static void setScrollViewConfiguration(QVScrollView* view);
    // The shorter the longer the content is; after a rebuild the list needs a new one.
    static QVScrollBar* makeQVScrollBar(QVScrollView* view);
    // Of the bar that was made last, for whichever list.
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
