#include "framework/core/storage/font_util.h"

#include <atomic>

namespace tamselBase {

namespace {
std::atomic<QVFontUtil_Android::Measurer> platformMeasurer{nullptr};
}

QVFontUtil::ImpFontUtil* QVFontUtil::m_pImp = nullptr;

QVFontUtil::ImpFontUtil* QVFontUtil::getImp() {
    if (!m_pImp) m_pImp = new QVFontUtil_Android;
    return m_pImp;
}

void QVFontUtil_Android::setMeasurer(Measurer measurer) {
    platformMeasurer = measurer;
}

bool QVFontUtil_Android::getDrawSize(float& width, float& height, unsigned& length, const char* text,
                                     const char* font, float size, float maxWidth) {
    const Measurer measure = platformMeasurer;
    return measure && measure(&width, &height, &length, text, font, size, maxWidth);
}

}  // namespace tamselBase
