// Stamina comes back point by point up to the rank's maximum; above it, it is kept and does not grow. The
// server tells how long it is until full, and the header counts down from there. Times are in seconds.
#pragma once

#include <cstdint>

namespace rules {

// Stamina at one moment.
struct Stamina {
    int points = 0;
    int maximum = 0;
    int secondsPerPoint = 0;
    int secondsUntilFull = 0;

    bool isFull() const { return points >= maximum; }
    // 0 when full.
    int secondsUntilNextPoint() const;

    [[nodiscard]] Stamina after(std::int64_t seconds) const;
    // Spent or given. The time already waited for the next point is kept.
    [[nodiscard]] Stamina withPoints(int newPoints) const;
    // At a new rank; likewise.
    [[nodiscard]] Stamina withMaximum(int newMaximum) const;
    // Bought: a whole maximum on top of what is left.
    [[nodiscard]] Stamina recovered() const;
};

// What a quest costs during an event that asks only this percentage.
int discountedStaminaCost(int cost, int percent);

}  // namespace rules
