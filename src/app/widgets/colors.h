// The game's own colours, where more than one screen paints with them.
#pragma once

#include "engine/base/geometry.h"

namespace screen {

inline constexpr engine::Color kOrange{255, 156, 0};  // what stands out in a line

// The night sky's, under and around what lies over a screen.
constexpr engine::ColorA nightSkyColor(std::uint8_t opacity = 255) {
    return {21, 15, 46, opacity};
}

}  // namespace screen
