// A timeout, measured in game time. Frames in which the game waits for threads or for the server don't count,
// so tests don't time out on a machine under heavy load.
#pragma once

#include <chrono>

namespace game {

inline constexpr float kDefaultTimeout = 15;  // seconds

class TimeLimit {
public:
    explicit TimeLimit(float seconds)
        : left_(seconds), end_(Clock::now() + (seconds > 0 ? kMaxWorkTime : kGracePeriod)) {}

    // Call this after each frame, with the result of `Driver::frame`. Returns false if the caller should give
    // up. After the limit, there is a grace period of five seconds of real time, in which events from outside
    // the game may still arrive. The wait also ends if no frame has counted for two minutes.
    bool keepWaiting(double seconds);

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds kMaxWorkTime{120}, kGracePeriod{5};

    double left_;
    Clock::time_point end_;
};

}  // namespace game
