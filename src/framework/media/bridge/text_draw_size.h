// A utility that measures the size of text on the screen, in points. Use this on the GL thread only.
#pragma once

#include "engine/base/geometry.h"

namespace tamselApp::util {

class QXFontUtil {
public:
    // Measures a single line of text, up to `width` points. `length` is the number of characters (not bytes)
    // that fit. If the text can't be measured, returns false and sets the outputs to 0.
    static bool getDrawSize(engine::Size& drawSize, unsigned& length, const char* text, const char* fontName,
                            float fontSize, float width);
};

}  // namespace tamselApp::util
