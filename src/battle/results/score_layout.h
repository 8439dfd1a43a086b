// What the score page's two halves, the score and the ranking, must agree on.
#pragma once

#include <limits>

#include "battle/results/result_parts.h"

namespace scoreLayout {

// The score stays above the ranking's shade.
inline constexpr int kShadeZ = 100, kPanelZ = 101, kFigureZ = 102;
inline constexpr int kLastRankShown = 100;
inline constexpr int kLastFrame = std::numeric_limits<int>::max();  // a frame

inline engine::Point scorePosition() {
    return BattleResultParts::pointInWindow(0.8f, 0.57f);
}

}  // namespace scoreLayout
