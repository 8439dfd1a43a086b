#include "rules/stamina.h"

#include <algorithm>

#include "rules/saturate.h"

namespace rules {
namespace {

Stamina withPointsAndMaximum(const Stamina& old, int points, int maximum) {
    Stamina stamina{points, maximum, old.secondsPerPoint, 0};
    if (stamina.isFull()) return stamina;
    const std::int64_t missing = std::int64_t{maximum} - points;
    const std::int64_t missingBefore = std::int64_t{old.maximum} - old.points;
    const double wait = old.secondsPerPoint;
    stamina.secondsUntilFull =
        saturate(old.isFull() ? wait * missing : old.secondsUntilFull + wait * (missing - missingBefore));
    return stamina;
}

}  // namespace

int Stamina::secondsUntilNextPoint() const {
    if (isFull() || secondsUntilFull <= 0) return 0;
    if (secondsPerPoint <= 0) return secondsUntilFull;
    const int rest = secondsUntilFull % secondsPerPoint;
    return rest == 0 ? secondsPerPoint : rest;
}

Stamina Stamina::after(std::int64_t seconds) const {
    if (isFull()) return *this;
    const std::int64_t remaining = secondsUntilFull - std::max<std::int64_t>(0, seconds);
    if (remaining <= 0) return {maximum, maximum, secondsPerPoint, 0};
    Stamina later = *this;
    later.secondsUntilFull = static_cast<int>(remaining);
    if (secondsPerPoint > 0)
        later.points = saturate(maximum - (remaining + secondsPerPoint - 1) / secondsPerPoint);
    return later;
}

Stamina Stamina::withPoints(int newPoints) const {
    return withPointsAndMaximum(*this, newPoints, maximum);
}

Stamina Stamina::withMaximum(int newMaximum) const {
    return withPointsAndMaximum(*this, points, newMaximum);
}

Stamina Stamina::recovered() const {
    return withPoints(saturate(std::int64_t{points} + maximum));
}

int discountedStaminaCost(int cost, int percent) {
    return saturate(std::int64_t{cost} * percent / 100);
}

}  // namespace rules
