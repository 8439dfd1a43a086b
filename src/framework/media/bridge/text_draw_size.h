// How large a text is drawn, in points: running texts are cut into pieces with it, names made to fit. GL
// thread.
#pragma once

#include "engine/base/geometry.h"

namespace tamselApp::util {

class QXFontUtil {
public:
    // One line, up to `width` points. `length` is the number of characters (not bytes) that fit. Without a
    // text, a font or a size everything is 0 and the result false, and likewise when the phone can't measure.
    static bool getDrawSize(engine::Size& drawSize, unsigned& length, const char* text, const char* fontName,
                            float fontSize, float width);
};

}  // namespace tamselApp::util
