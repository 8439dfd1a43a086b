// Breaks a text into lines, shapes it and places its glyphs. Measuring and drawing both use this, so they
// agree to the pixel. Thai marks stack above their letter and add no width. A text cut in the middle of a
// sign loses that sign only. GL thread only.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/draw/image.h"

namespace engine {

enum class TextAlignment { Left = 0, Center = 1, Right = 2 };
enum class VerticalTextAlignment { Top = 0, Center = 1, Bottom = 2 };

struct TextStyle {
    std::string font;
    float size = 12;  // pixels
    Size box{};       // pixels; width 0: as wide as the text, height 0: as high as its lines
    TextAlignment alignment = TextAlignment::Center;
    VerticalTextAlignment verticalAlignment = VerticalTextAlignment::Top;
};

struct PlacedGlyph {
    int face;  // in the chain
    unsigned glyph;
    float x, y;  // pixels from the top left; y is the baseline
};

struct TextLayout {
    std::vector<PlacedGlyph> glyphs;
    Size size;  // pixels, whole and, where the text decides, even numbers
    int lines = 0;
};

// The largest picture of a text, pixels: what lies beyond is cut off.
inline constexpr float kMaxTextWidth = 8192, kMaxTextHeight = 4096;

// Lines that a box has no room for are left out; the first always stays.
TextLayout layOutText(std::string_view text, const TextStyle& style);
// White signs on nothing, premultiplied. Nothing to draw gives an empty image.
Image drawText(const TextLayout& layout, const TextStyle& style);

struct TextMetrics {
    int width = 0, height = 0;  // pixels, of the part that fits
    int characters = 0;         // signs from the start that fit; never ends between a letter and its marks
};
// One line, no wrapping; a limit of 0 is none.
TextMetrics measureText(std::string_view text, const std::string& font, float size, float widthLimit);
// Where to cut a text into pieces that are drawn side by side: `characters`, or as many more as it takes to
// keep the marks with their letter.
int extendToWholeCharacter(std::string_view text, int characters);

// Whole UTF-8 signs; broken ones are left out.
std::u32string toUtf32(std::string_view text);
std::string toUtf8(std::u32string_view codePoints);

}  // namespace engine
