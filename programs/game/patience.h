// How long a person waits for something: so many seconds of the game's own time. Frames in which the game
// waits for its threads or its server don't count, so a loaded machine fails nobody.
#pragma once

#include <chrono>

namespace game {

inline constexpr float kPatience = 15;  // seconds

class Patience {
public:
    explicit Patience(float seconds)
        : left_(seconds), end_(Clock::now() + (seconds > 0 ? kLongestWork : kLastWhile)) {}

    // After each frame, with the seconds of it that count. False: give up. Once the game's time is used up,
    // it holds the caller to the real pace for a last while, for what comes from outside unannounced.
    bool lasts(double seconds);

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::seconds kLongestWork{120}, kLastWhile{5};

    double left_;
    Clock::time_point end_;
};

}  // namespace game
