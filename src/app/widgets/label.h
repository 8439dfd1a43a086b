// The game's text label, with optional shadows, stroke and maximum width. The font is one point smaller than
// the requested size. Screens usually create labels with screen::addLabel (screen.h).
#pragma once

#include <string>
#include <vector>

#include "engine/text/text_label.h"

inline constexpr const char* kGameFont = "NotoSansThai-Bold";
// The bitmap font for ranks, coins and other numbers. Use it with engine::BitmapLabel.
inline constexpr const char* kNumberFont = "myp_status_lvnumber.fnt";

class ZQLabelTTF : public engine::TextLabel {
public:
    // If `box` is (0, 0), the label is sized to fit the text. If only the height is 0, the text wraps at the
    // given width.
    static ZQLabelTTF* create(const std::string& text, const std::string& font, float size,
                              const engine::Size& box = {},
                              engine::TextAlignment alignment = engine::TextAlignment::Center,
                              engine::VerticalTextAlignment vertical = engine::VerticalTextAlignment::Top);
    // Creates an empty label. Font sizes that are set later are used exactly, not reduced by one point.
    static ZQLabelTTF* create();

    // Also changes the text of the shadows, but not their positions.
    void setString(const char* text) override;
    void setString(const std::string& text) { setString(text.c_str()); }
    // Sets the opacity of the label and all its descendants, including the shadows.
    void setOpacity(unsigned char opacity) override;

    // Each call adds another shadow. `opacity` ranges from 0 to 1.
    void setShadow(const engine::Color& color, const engine::Point& offset = {0.5f, -0.5f},
                   float opacity = 1);
    void setDoubleShadow(const engine::Color& color1, const engine::Point& offset1, float opacity1,
                         const engine::Color& color2, const engine::Point& offset2, float opacity2);
    // Imitates a stroke with two shadows, one to the top right and one to the bottom left.
    void setStroke(const engine::Color& color, float width = 0.5f, float opacity = 1);

    // Squeezes the text horizontally if it is wider than `maximum`. Never stretches it again.
    void setMaxWidth(float maximum);
    // These functions set the text alignment and the matching anchor point.
    void setAlignLeft() { align(engine::TextAlignment::Left, 0); }
    void setAlignCenter() { align(engine::TextAlignment::Center, 0.5f); }
    void setAlignRight() { align(engine::TextAlignment::Right, 1); }

private:
    void align(engine::TextAlignment alignment, float anchorX);

    std::vector<engine::Ref<ZQLabelTTF>> shadows_;
};
