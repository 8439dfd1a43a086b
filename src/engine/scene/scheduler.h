// Calls things in time: `update` each frame, functions at an interval or once after a delay.
//
// Lists may change while they are walked: what is added during a pass takes part from the next one, what is
// removed gets no further call. Plain objects are kept by their registration and go on through scene changes;
// nodes are not kept, and their calls rest while the node is off stage. A missed interval is not made up for.
#pragma once

#include <limits>
#include <memory>

#include "engine/base/callback.h"

namespace engine {

class Scheduler {
public:
    using Timer = Callback<void(float seconds)>;
    static constexpr unsigned kForever = std::numeric_limits<unsigned>::max();
    static Scheduler& shared();

    // `update` of the target, once a frame. Lower priorities first, then in order of registration. Asking
    // twice gives one call a frame.
    void scheduleUpdate(Object* target, int priority = 0, bool paused = false);
    void unscheduleUpdate(Object* target);
    // First after `delay` (or, without one, after `interval`), then each `interval` seconds, 1 + `repeat`
    // times in all. `seconds` handed over is the time since its last call. The same function of the same
    // target is replaced. Interval 0 is each frame; the first call never comes before the next frame.
    //     schedule(timer, 0, 0, 2.0f, false)           once, after two seconds
    //     schedule(timer, 1.0f, kForever, 0, false)    each second
    void schedule(Timer timer, float interval, unsigned repeat, float delay, bool paused);
    // Each `interval` seconds, first after one interval.
    void schedule(Timer timer, float interval, bool paused = false);
    void unschedule(Timer timer);
    // Updates and timers of the target.
    void unscheduleAll(Object* target);
    void pauseTarget(Object* target);
    void resumeTarget(Object* target);

    // One frame. A timer takes part from the pass after the frame in which it was asked for, also when a
    // touch of that frame asked.
    void pass(float seconds);
    // What was asked for until now belongs to a frame that is over.
    void endFrame();

private:
    Scheduler();
    ~Scheduler();
    struct Lists;
    std::unique_ptr<Lists> lists_;
};

}  // namespace engine
