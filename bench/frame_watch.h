// A stopwatch on the frames of a game that a play::Player drives. Whatever the player does meanwhile, each
// frame is drawn to its last pixel, and timed if one scene has it.
#pragma once

#include <ctime>
#include <string>
#include <vector>

#include "app/scene/qv_scene.h"
#include "compare.h"
#include "engine/draw/gl_state.h"
#include "engine/scene/director.h"
#include "game/driven_time.h"
#include "game/visible_nodes.h"
#include "play/inside.h"

namespace bench {

struct Frame {
    double seconds;
    double ownSeconds;  // of the GL thread's processor: without the renderer's threads, and without waiting
    int drawCalls;
};

// Within `Player::inside` only.
class FrameWatch {
public:
    static FrameWatch& shared() {
        static FrameWatch watch;
        return watch;
    }

    // `scene`: the name of its class. The frame that builds it is its first.
    void start(std::string scene) {
        scene_ = std::move(scene);
        engine::Director::shared().setWindowVisible(true);
        engine::Director::shared().drawScene();  // the renderer compiles its shaders
        glFinish();
        play::driver().getTime().beforeEachFrame = [this] { begin(); };
        play::driver().getTime().afterEachFrame = [this] { end(); };
    }
    // In the next frame, as a touch would.
    void open(SceneDoor door, tamselBase::Transition transition) { door_ = door, transition_ = transition; }

    bool hasPassed() const { return !frames_.empty() && !isThere(); }
    // Those since the last call.
    std::vector<Frame> takeFrames() { return std::exchange(frames_, {}); }

private:
    using Layer = tamselBase::QVSceneBaseLayer;

    static double ownSeconds() {
        timespec time{};
        ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
    }
    bool isThere() const {
        const auto isIt = [&](const Layer* layer) { return layer && game::nameOf(typeid(*layer)) == scene_; };
        return isIt(Layer::running()) || isIt(Layer::top());
    }

    void begin() {
        ownBegin_ = ownSeconds();
        begin_ = Clock::now();
        if (door_) Layer::leave(Layer::top(), transition_, std::exchange(door_, nullptr));
    }
    void end() {
        glFinish();
        const Frame frame{secondsSince(begin_), ownSeconds() - ownBegin_, engine::gl::drawCalls()};
        if (isThere()) frames_.push_back(frame);
    }

    std::string scene_;
    SceneDoor door_ = nullptr;
    tamselBase::Transition transition_{};
    Clock::time_point begin_;
    double ownBegin_ = 0;
    std::vector<Frame> frames_;
};

}  // namespace bench
