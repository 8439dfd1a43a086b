// Animated hands that demonstrate a gesture. NaviOhazikiLayer shows a flick, and NaviTapLayer shows a tap.
// After `start`, the gesture repeats until the layer is removed. `create` returns null if an animation is
// missing.
#pragma once

#include "engine/scene/layer.h"
#include "framework/media/spritestudio/player_events.h"

// A hand that presses, drags and releases. The layer itself moves with the hand.
class NaviOhazikiLayer : public engine::Layer, public SSPlayerDelegate {
public:
    static NaviOhazikiLayer* create();
    bool init() override;

    // `from` and `to` are in the parent's space. The hand appears after a delay that is as long as its
    // release animation.
    void start(const engine::Point& from, const engine::Point& to, float duration);
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

private:
    enum class Phase { Press, Drag, Release };

    void tap();
    void drag(const engine::Point& point, float duration);
    void endOfDrag() { onPlayEnd(hand_, nullptr); }
    void tapRelease();

    Phase phase_ = Phase::Press;
    float dragDuration_ = 0;
    SSPlayer* hand_ = nullptr;  // a child of this layer
    engine::Point target_, start_;
};

// A hand that presses and holds at the layer's position while a ripple spreads.
class NaviTapLayer : public engine::Layer, public SSPlayerDelegate {
public:
    static NaviTapLayer* create();
    bool init() override;

    void start() { tap(); }
    void update(float seconds) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

private:
    void tap();

    SSPlayer *hand_ = nullptr, *ripple_ = nullptr;  // children of this layer
};
