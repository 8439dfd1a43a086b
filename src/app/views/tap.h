// How far a finger may stray and still have tapped.
#pragma once

#include "framework/media/ui/list_geometry.h"

inline bool isWithinTap(const engine::Point& start, const engine::Point& now) {
    constexpr float kTolerance = 10;  // points, on each axis
    return tamselApp::ui::isWithin(start, now, kTolerance);
}
