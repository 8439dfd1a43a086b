// How long a person waits for something: so many seconds of the game's own time. Frames in which the game
// waits for its threads or its server don't count, so a loaded machine fails nobody.
#pragma once

#include <chrono>

namespace game {

inline constexpr float kDefaultTimeout = 15;  // seconds

class TimeLimit {
public:
    explicit TimeLimit(float seconds)
        : left_(seconds), end_(Clock::now() + (seconds > 0 ? kMaxWorkTime : kGracePeriod)) {}

    // After each frame, with the seconds of it that count. False: give up. Once the game's time is used up,
    // it holds the caller to the real pace for a last while, for what comes from outside unannounced.
    bool keepWaiting(double seconds);

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds kMaxWorkTime{120}, kGracePeriod{5};

    double left_;
    Clock::time_point end_;
};

}  // namespace game
