// Colours shared by several screens.
#pragma once

#include "engine/base/geometry.h"

namespace screen {

inline constexpr engine::Color kOrange{255, 156, 0};  // highlights part of a line of text

// The colour of the night sky, used as the background of overlays.
constexpr engine::ColorA nightSkyColor(std::uint8_t opacity = 255) {
    return {21, 15, 46, opacity};
}

}  // namespace screen
