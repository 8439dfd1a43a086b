#include "framework/media/bridge/text_draw_size.h"

#include <cmath>

#include "engine/draw/texture.h"
#include "framework/core/storage/font_util.h"

namespace tamselApp::util {

bool QXFontUtil::getDrawSize(engine::Size& drawSize, unsigned& length, const char* text, const char* fontName,
                             float fontSize, float width) {
    drawSize = {};
    length = 0;
    if (!text || !fontName || !(fontSize > 0)) return false;
    const float scale = engine::getContentScaleFactor();
    float pixelWidth = 0, pixelHeight = 0;
    if (!tamselBase::QVFontUtil::getImp()->getDrawSize(pixelWidth, pixelHeight, length, text, fontName,
                                                       fontSize * scale, width * scale))
        return false;
    drawSize = {std::trunc(pixelWidth) / scale, std::trunc(pixelHeight) / scale};
    return true;
}

}  // namespace tamselApp::util
