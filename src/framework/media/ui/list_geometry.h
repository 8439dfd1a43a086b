// The small sums that the scroll views and lists share, the framework's and the game's.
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

// How far it is scrolled; 1 when there is nothing to scroll.
inline float fractionOf(float offset, float greatest) {
    return greatest == 0 ? 1 : offset / greatest;
}

// More than half a view beyond either edge: a slide ends there.
inline bool isFarBeyond(float offset, float greatest, float view) {
    return offset > greatest + view / 2 || offset < -view / 2;
}

}  // namespace tamselApp::ui
