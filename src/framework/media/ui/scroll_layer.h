// What the framework's scroll view and the game's have in common: the finger that they follow, and the
// motions of their content. How the content slides and where it rests is each view's own.
#pragma once

#include "engine/base/callback.h"
#include "engine/scene/layer.h"

namespace tamselApp::ui {

class ScrollLayer : public engine::Layer {
public:
    static constexpr float PREV_POINT_STORE_INTERVAL = 1.0f / 30;
    static constexpr int INVALID_TOUCH_ID = -1;

    virtual engine::Layer* getContainer() const = 0;
    bool isTouching() const { return touchId != INVALID_TOUCH_ID; }
    // After a flick. Who touches the content then means to stop it, and nothing that is in it.
    virtual bool isSlidingFast() const = 0;
    bool hasStoppedContent() const { return stoppedContent; }  // the finger that is followed, or the last one
    // Drops the finger without an end.
    virtual void raiseForceCancelledEvent() = 0;
    engine::Touch* findTouch(const engine::TouchSet& touches, int id) const { return touches.findTouch(id); }

    // The newest finger is followed.
    void touchesBegan(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesMoved(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesEnded(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesCancelled(const engine::TouchSet& touches, engine::Event* event) override;

protected:
    // ---- The finger. It is followed until the listeners have heard of its end.
    void follow(const engine::Touch* touch, bool stopsContent);
    bool follows(const engine::Touch* touch) const { return isTouching() && touch->getId() == touchId; }
    virtual void updateTouchedPt(float seconds) = 0;  // a sample of its way; `seconds` since the one before
    void stopSampling() { unschedule(&ScrollLayer::sampleTouch); }
    void stopFollowing() { touchId = INVALID_TOUCH_ID; }

    // ---- The content
    // Points per frame. A tap that rolls sets the content going as fast, and the next one is still a tap.
    static constexpr float kSlowSlideSpeed = 3;
    // One motion of a kind runs at a time: a new one takes over from where the old one is.
    enum class Motion { Move = 0x5C01, SpringBack };
    void moveContainer(Motion kind, const engine::Point& target, float seconds, float easeRate,
                       const engine::Callback<void()>& then);
    void stopContainer(Motion kind) { getContainer()->stopActionByTag(static_cast<int>(kind)); }

private:
    void sampleTouch(float seconds);

    int touchId = INVALID_TOUCH_ID;
    bool stoppedContent = false;
    bool touchCameFromDispatcher = false;  // not by a call of the view's owner
};

}  // namespace tamselApp::ui
