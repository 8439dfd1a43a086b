// One line of signs turned into glyphs: for each sign the first face of the chain that has it, for each
// script the shaper's own rules (Thai marks above, below and on top of each other).
#pragma once

#include <string_view>
#include <vector>

#include "engine/text/face.h"

namespace engine {

struct ShapedGlyph {
    int face;  // in the chain
    unsigned glyph;
    unsigned sign;            // the first sign of the group it belongs to
    float advance;            // pixels
    float offsetX, offsetY;   // from the pen, y upwards
    float inkLeft, inkRight;  // from the pen; equal when there is nothing to see
    float inkTop, inkBottom;  // from the baseline, upwards
};

// In the order of the signs. A letter and its marks share one group.
std::vector<ShapedGlyph> shapeLine(std::u32string_view characters, const FaceChain& chain, float size);

// Marks above and below a letter, and the Thai vowel that begins with one: never alone, neither in a line nor
// in a label.
bool joinsPreviousCharacter(char32_t sign);

}  // namespace engine
