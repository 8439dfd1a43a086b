// Lets a headless phone measure text with the same code that draws the labels.
#pragma once

#include "engine/text/text_layout.h"
#include "phone/device/phone.h"

inline void measureAsDrawn(phone::device::Phone& phone) {
    phone.measureText = [](const std::string& text, const std::string& font, float size, float limit) {
        const engine::TextMetrics measured = engine::measureText(text, font, size, limit);
        return phone::device::TextSize{measured.width, measured.height, measured.characters};
    };
}
