// The game's own window onto a larger container: it follows one finger, slides on after a flick, and springs
// back from beyond an edge. QVListView stands on it. (The framework's QXScrollView is another, with another
// feel.)
//
// Container position = base position - offset; offset (0, 0) shows the lower left of the content. Slides
// advance per frame, not per second.
#pragma once

#include "framework/media/ui/scroll_layer.h"
#include "framework/media/ui/scroll_listener.h"

class QVScrollView;
// A spring back that comes to its end tells so twice.
using QVScrollEventListener = tamselApp::ui::ScrollListener<QVScrollView>;

class QVScrollView : public tamselApp::ui::ScrollLayer {
public:
    enum Direction { kNone = 0, kVertical = 1, kHorizontal = 2, kBoth = 3 };  // bits
    enum Corner { kTopLeft, kTopRight, kBottomLeft, kBottomRight };

    static QVScrollView* create(const engine::Size& size) { return create(size, size); }
    static QVScrollView* create(const engine::Size& viewSize, const engine::Size& containerSize);
    virtual bool initWithSize(const engine::Size& viewSize, const engine::Size& containerSize);

    // ---- Settings
    Direction mDirection = kVertical;
    Corner mInitialPosition = kTopLeft;
    float mFlickThreshold = 3;                    // points in the last 1/30 s, beyond which a flick slides
    float mVelocityFactor = 0.6f;                 // from those points to points per frame
    float mDecay = 0.5f;                          // speed lost in each frame
    float mActionDuration = 0.3f, mEaseRate = 3;  // of animated moves and of springing back
    bool mIsBounceEnabled = true, mIsClippingDisabled = false;
    void registerEventHandler(QVScrollEventListener* listener) { mListeners.add(listener); }

    // ---- Content. The owner fills the container, then builds.
    engine::Layer* getContainer() const override { return mContainer; }
    // Never smaller than the view.
    void setContainerSize(const engine::Size& size);
    void buildScrollView();

    // ---- Where it is. During an animated move: where it will be, and nothing changes that.
    float getScrollOffsetX() const { return mScrollOffset.width; }
    float getScrollOffsetY() const { return mScrollOffset.height; }
    // Lowered to the greatest offset; negative ones are taken as they are.
    void setScrollOffsetX(float x);
    void setScrollOffsetY(float y);
    // Fractions of the greatest offset; 1 when there is nothing to scroll.
    float getScrollPerX() const;
    float getScrollPerY() const;
    void setScrollPerX(float fraction);
    void setScrollPerY(float fraction);
    engine::Size getMaxOffsetSize() const;
    engine::Size getMinOffsetSize() const { return {}; }
    // What shows at this moment, also in the middle of a move.
    engine::Size getVisibleOffset() const;
    void updateContainerPosition(const engine::Size& offset, bool animated);
    void updateOffset() { updateContainerPosition(mScrollOffset, false); }

    // ---- Motion
    bool isMoving() const { return mIsMoving; }
    bool isSliding() const;
    bool isSlidingFast() const override;
    // Resting at the greatest offset counts too.
    bool isOverScroll() const;
    // As after a flick of that length.
    void executeSlideAction(const engine::Point& flick);
    void executeBounceAction(bool notify);
    // Ends an animated move where it is, without a word, so that another can begin.
    void stopMove();
    void raiseForceCancelledEvent() override;

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void touchCancelled(engine::Touch* touch, engine::Event* event) override;
    void update(float seconds) override;
    void visit() override;
    void enterFinished() override;
    void cleanUp() override;

private:
    // Writes the components that the direction allows.
    void setOffsetSize(engine::Size& size, float x, float y) const;
    // Ends a spring back: the content goes on from where it stands.
    void scrollBy(const engine::Point& delta);
    engine::Point positionFor(const engine::Size& offset) const;
    void moveTo(const engine::Size& offset, Motion kind, void (QVScrollView::*then)());
    void finishSlide();
    void finishBounce();
    void bounceTimeIsOver(float) { finishBounce(); }
    void stopSlide();
    bool isFarBeyondEdge() const;
    void updateTouchedPt(float) override { mSampledTouchPoint = mTouchPoint; }
    // True when that makes it spring back.
    bool endTouch();
    template <class... Parameters, class... Arguments>
    void notifyListeners(void (QVScrollEventListener::*event)(Parameters...), Arguments... arguments);

    engine::Layer* mContainer = nullptr;  // a child
    engine::Size mScrollOffset;
    engine::Point mBasePosition;
    float mVelocity = 0;  // points per frame
    bool mIsMoving = false, mIsBouncing = false;
    engine::Point mTouchPoint, mSampledTouchPoint;
    tamselApp::util::Listeners<QVScrollEventListener> mListeners;
};
