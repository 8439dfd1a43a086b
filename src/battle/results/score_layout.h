// Constants shared by the two parts of the score page: the score and the ranking.
#pragma once

#include <limits>

#include "battle/results/result_parts.h"

namespace scoreLayout {

// The ranking darkens the page with an overlay behind the score.
inline constexpr int kShadeZ = 100, kPanelZ = 101, kFigureZ = 102;
inline constexpr int kLastRankShown = 100;
inline constexpr int kLastFrame = std::numeric_limits<int>::max();  // means the last frame

inline engine::Point scorePosition() {
    return BattleResultParts::pointInWindow(0.8f, 0.57f);
}

}  // namespace scoreLayout
