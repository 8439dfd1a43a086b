// The window onto a larger container: dragged by a finger, sliding on after a flick, springing back when it
// was pulled past an edge. Lists, pagers and the scroll bar stand on it, and screens use it directly.
//
// The offset says how far the content is scrolled, in points: container position = base position - offset.
// For content that begins at its top, the vertical offset is greatest at the beginning, 0 at the end,
// negative when pulled beyond it. Slides advance per frame, not per second.
#pragma once

#include <deque>

#include "framework/media/ui/scroll_layer.h"
#include "framework/media/ui/scroll_listener.h"

namespace tamselApp::ui {

class QXScrollView;
using QXScrollEventListener = ScrollListener<QXScrollView>;

class QXScrollView : public ScrollLayer {
public:
    // Bits. With none set the view does not scroll.
    enum DIRECTION { NONE = 0, VERTICAL = 1, HORIZONTAL = 2, BOTH = 3 };
    enum Corner { TOP_LEFT, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT };

    static constexpr float DEFAULT_SLIDE_FLICTION = 0.5f;
    static constexpr float DEFAULT_SLIDE_COFFICIENT = 0.6f;
    static constexpr float DEFAULT_BOUNCE_ANIMATE_TIME = 0.3f;
    static constexpr float DEFAULT_BOUNCE_EASEOUT_COFFICIENT = 1.5f;
    static constexpr float DEFAULT_SWIPE_THRESHOLD_VALUE = 3.0f;
    static constexpr float SLIDE_VALUE_MORE_SLOW = 5.0f;
    static constexpr std::size_t TOUCH_LOG_SIZE = 10;

    static QXScrollView* create(const engine::Size& viewSize) { return create(viewSize, viewSize); }
    static QXScrollView* create(const engine::Size& viewSize, const engine::Size& contentSize);
    virtual bool initWithSize(const engine::Size& viewSize, const engine::Size& contentSize);

    // ---- Settings, changed at any time
    DIRECTION direction = VERTICAL;
    Corner startCorner = TOP_LEFT;                      // where `buildScrollView` begins
    float slideCoefficient = DEFAULT_SLIDE_COFFICIENT;  // speed of a flick to speed of its slide
    float slideFriction = DEFAULT_SLIDE_FLICTION;       // speed lost in each frame
    float swipeThreshold = DEFAULT_SWIPE_THRESHOLD_VALUE;
    float bounceAnimateTime = DEFAULT_BOUNCE_ANIMATE_TIME;
    float bounceEaseOutCoefficient = DEFAULT_BOUNCE_EASEOUT_COFFICIENT;
    // False: the content can't be pulled past its edges. The finger's way beyond them still counts until it
    // lifts.
    bool overScrollEnabled = true;
    // False: the offset itself stays within the content, so there is nothing to spring back from.
    bool bounceEnabled = true;
    // The content goes round and has no edges at all.
    bool endless = false;
    bool clippingDisabled = false;

    // ---- Content. The owner sizes and places the container, then calls `buildScrollView`.
    engine::Layer* getContainer() const override { return container.get(); }
    void buildScrollView();
    void updateOffset() { updateContainerPosition(scrollOffset, false); }

    // ---- Where it is, in points and as a fraction of the range (1 when there is nothing to scroll)
    const engine::Size& getScrollOffset() const { return scrollOffset; }
    float getScrollOffsetX() const { return scrollOffset.width; }
    float getScrollOffsetY() const { return scrollOffset.height; }
    // Lowered to the greatest offset; negative ones are taken as they are.
    void setScrollOffsetX(float x);
    void setScrollOffsetY(float y);
    float getScrollPerX() const;
    float getScrollPerY() const;
    void setScrollPerX(float fraction);
    void setScrollPerY(float fraction);
    // How far down it is, whatever the content's length: content that changes, or stands in another's place,
    // takes it over as far as it reaches.
    float getDistanceFromTop() const { return getMaxOffsetSize().height - scrollOffset.height; }
    void setDistanceFromTop(float distance);
    engine::Size getMaxOffsetSize() const;
    engine::Size getMinOffsetSize() const { return {}; }
    // Writes the components that the direction allows; none during an animated move.
    void setOffsetSize(engine::Size* size, float x, float y) const;
    // False when an animated move keeps the container: a plain placing then does nothing.
    bool updateContainerPosition(const engine::Size& offset, bool animated);
    // The content has grown at its lower end while a move is under way: what is in view stays there, and the
    // move ends at the same content as before. Does nothing at rest.
    void adjustMotionToGrowth(float growth);

    // ---- What it does now
    bool isMoving() const { return moving; }  // an animated move runs
    bool isSliding() const;                   // after a flick, or springing back
    bool isSlidingFast() const override;
    bool isOverScroll() const;

    void registerEventHandler(QXScrollEventListener* listener) { listeners.add(listener); }
    void unregisterEventHandler(QXScrollEventListener* listener) { listeners.remove(listener); }

    // ---- The steps of a gesture
    void raiseForceCancelledEvent() override;
    void executeSlideAction(const engine::Point& velocity);
    // Where it is; a spring back goes on.
    void stopSlide();
    void executeBounceAction(bool notify);
    // Speed of the finger when it lifts, in points per 1/30 s, the way the offset goes.
    engine::Point calcSlideOffset(const engine::Point& releasePoint) const;
    void finishSlide();
    void finishBounce();
    void updateTouchedPt(float seconds) override;

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void touchCancelled(engine::Touch* touch, engine::Event* event) override;

    void update(float seconds) override;
    void visit() override;
    void enterFinished() override;
    void cleanUp() override;

private:
    struct TouchSample {
        engine::Point point;
        float elapsed;  // seconds since the sample before
    };
    engine::Point positionFor(const engine::Size& offset) const;
    engine::Size clampToContent(const engine::Size& offset) const;
    // As far as it may go towards that one.
    engine::Size allowedOffset(const engine::Size& offset) const;
    // What shows at this moment, also in the middle of a motion.
    engine::Size getVisibleOffset() const;
    // Ends a spring back: the content goes on from where it stands.
    void scrollBy(const engine::Point& distance);
    void moveTo(const engine::Size& offset);
    void springTo(const engine::Size& offset);
    void bounceTimeIsOver(float) { finishBounce(); }
    // At the end of a touch.
    bool springBackIfPulled();
    template <class Call>
    void notifyListeners(Call&& call);
    void notifyScrolled();
    void notifySlideBegan();
    void notifySlideEnded();

    engine::Ref<engine::Layer> container;
    engine::Size scrollOffset;
    engine::Point basePosition;  // of the container, at offset (0, 0)
    float slideSpeed = 0;        // points per frame
    bool moving = false, bouncing = false;

    engine::Point lastTouchPoint;
    std::deque<TouchSample> touchLog;  // newest first

    util::Listeners<QXScrollEventListener> listeners;
};

}  // namespace tamselApp::ui
