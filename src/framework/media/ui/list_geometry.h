// The small sums that the plain and the virtual lists share.
#pragma once

#include <cmath>
#include <cstddef>

#include "engine/base/geometry.h"

namespace tamselApp::ui {

// No further apart than that on either axis: a finger that has stayed where it came down.
inline bool isWithin(const engine::Point& a, const engine::Point& b, float tolerance) {
    return std::abs(a.x - b.x) <= tolerance && std::abs(a.y - b.y) <= tolerance;
}

// Of `count` cells in a line with gaps between them.
inline float extentOf(std::size_t count, float cell, float gap) {
    return count == 0 ? 0 : static_cast<float>(count) * cell + static_cast<float>(count - 1) * gap;
}

}  // namespace tamselApp::ui
