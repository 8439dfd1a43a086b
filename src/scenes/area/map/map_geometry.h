// Where the map and its cells lie, in points. Row 0 is the northern one, column 0 the EASTERN one.
#pragma once

#include "client/data/area_records.h"
#include "engine/base/geometry.h"

namespace area_map {

inline constexpr int kSide = AreaData::kSide, kCells = kSide * kSide;
inline constexpr float kCellSize = 64, kSize = kSide * kCellSize;
// On the screen: its lower left corner, and its middle.
inline constexpr engine::Point kOrigin{0, 130}, kCentre{kSize / 2, kOrigin.y + kSize / 2};

// Counted from the map's corner; `cell` is 5 * row + column.
constexpr engine::Point centreOf(int cell) {
    return {kSize - (float(cell % kSide) + 0.5f) * kCellSize,
            kSize - (float(cell / kSide) + 0.5f) * kCellSize};
}

}  // namespace area_map
