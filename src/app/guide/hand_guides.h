// Two hands that show what a finger is to do: the flick and the tap. Each repeats its gesture from `start`
// until it is removed. `create` gives null when an animation is missing.
#pragma once

#include "engine/scene/layer.h"
#include "framework/media/spritestudio/player_events.h"

// Presses, drags and lets go. The layer itself moves.
class NaviOhazikiLayer : public engine::Layer, public SSPlayerDelegate {
public:
    static NaviOhazikiLayer* create();
    bool init() override;

    // In the parent's space. The hand shows after the time of one release.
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
    SSPlayer* hand_ = nullptr;  // a child
    engine::Point target_, start_;
};

// Presses where the layer stands, and holds while a ripple spreads.
class NaviTapLayer : public engine::Layer, public SSPlayerDelegate {
public:
    static NaviTapLayer* create();
    bool init() override;

    void start() { tap(); }
    void update(float seconds) override;
    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs* args) override;

private:
    void tap();

    SSPlayer *hand_ = nullptr, *ripple_ = nullptr;  // children
};
