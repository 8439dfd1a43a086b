// How far a finger may stray and still have tapped.
#pragma once

#include <cmath>

#include "engine/base/geometry.h"

inline bool isWithinTap(const engine::Point& start, const engine::Point& now) {
    constexpr float kTolerance = 10;  // points, on each axis
    return std::abs(now.x - start.x) <= kTolerance && std::abs(now.y - start.y) <= kTolerance;
}
