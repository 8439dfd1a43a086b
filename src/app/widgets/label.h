// The game's text label: one point smaller than asked, with shadows, a stroke, a greatest width, and an
// opacity that reaches all it holds. Screens mostly get theirs from screen::addLabel (screen.h).
#pragma once

#include <string>
#include <vector>

#include "engine/text/text_label.h"

inline constexpr const char* kGameFont = "NotoSansThai-Bold";
// The digits of ranks, coins and counts, for an engine::BitmapLabel.
inline constexpr const char* kNumberFont = "myp_status_lvnumber.fnt";

class ZQLabelTTF : public engine::TextLabel {
public:
    // Box (0, 0): as large as the text; (w, 0): wraps at w and grows.
    static ZQLabelTTF* create(const std::string& text, const std::string& font, float size,
                              const engine::Size& box = {},
                              engine::TextAlignment alignment = engine::TextAlignment::Center,
                              engine::VerticalTextAlignment vertical = engine::VerticalTextAlignment::Top);
    // Empty; a size that is set afterwards counts exactly.
    static ZQLabelTTF* create();

    // The shadows follow the text, and stay where they were made.
    void setString(const char* text) override;
    void setString(const std::string& text) { setString(text.c_str()); }
    // Also of all descendants: shadows lose their own.
    void setOpacity(unsigned char opacity) override;

    // Each call adds a copy of the present text behind it; `opacity` is 0 to 1.
    void setShadow(const engine::Color& color, const engine::Point& offset = {0.5f, -0.5f},
                   float opacity = 1);
    void setDoubleShadow(const engine::Color& color1, const engine::Point& offset1, float opacity1,
                         const engine::Color& color2, const engine::Point& offset2, float opacity2);
    // Two shadows on the diagonal.
    void setStroke(const engine::Color& color, float width = 0.5f, float opacity = 1);

    // Squeezes a wider text to that width; never widens it again.
    void setMaxWidth(float maximum);
    // Alignment and anchor together.
    void setAlignLeft() { align(engine::TextAlignment::Left, 0); }
    void setAlignCenter() { align(engine::TextAlignment::Center, 0.5f); }
    void setAlignRight() { align(engine::TextAlignment::Right, 1); }

private:
    void align(engine::TextAlignment alignment, float anchorX);

    std::vector<engine::Ref<ZQLabelTTF>> shadows_;
};
