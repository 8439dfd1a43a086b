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
inline float totalLengthOf(std::size_t count, float cell, float gap) {
    return count == 0 ? 0 : static_cast<float>(count) * cell + static_cast<float>(count - 1) * gap;
}

// How far it is scrolled; 1 when there is nothing to scroll.
inline float scrollFraction(float offset, float maximum) {
    return maximum == 0 ? 1 : offset / maximum;
}

// More than half a view beyond either edge: a slide ends there.
inline bool isFarPastEdge(float offset, float maximum, float view) {
    return offset > maximum + view / 2 || offset < -view / 2;
}

}  // namespace tamselApp::ui
