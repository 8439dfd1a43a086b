// Returns true if a touch is still close enough to its starting point to count as a tap.
#pragma once

#include "framework/media/ui/list_geometry.h"

inline bool isWithinTap(const engine::Point& start, const engine::Point& now) {
    constexpr float kTolerance = 10;  // in points, per axis
    return tamselApp::ui::isWithin(start, now, kTolerance);
}
