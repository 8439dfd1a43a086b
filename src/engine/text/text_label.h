// A text. It is a kind of sprite whose texture is drawn anew whenever text, font, size or box change; its
// content size is exact right after each change, while anchor and position stay.
#pragma once

#include "engine/nodes/sprite.h"
#include "engine/text/text_layout.h"

namespace engine {

class TextLabel : public Sprite, public HasText {
public:
    static constexpr const char* kDefaultFont = "NotoSansThai-Bold";
    static constexpr float kDefaultSize = 12;

    // Font size and box in points. Box (0, 0): as large as the text; (w, 0): wraps at w and grows.
    static TextLabel* create(const std::string& text, const std::string& font, float size,
                             const Size& box = {}, TextAlignment alignment = TextAlignment::Center,
                             VerticalTextAlignment verticalAlignment = VerticalTextAlignment::Top);
    static TextLabel* create();  // default text, font and size, filled in later
    bool init() override;
    virtual bool initWithString(const std::string& text, const std::string& font, float size,
                                const Size& box = {}, TextAlignment alignment = TextAlignment::Center,
                                VerticalTextAlignment verticalAlignment = VerticalTextAlignment::Top);

    void setString(const char* text) override;
    const char* getString() override { return text_.c_str(); }
    const std::string& getFontName() const { return font_; }
    void setFontName(const std::string& font) { change(font_, font); }
    float getFontSize() const { return fontSize_; }
    void setFontSize(float size) { change(fontSize_, size); }
    void setDimensions(const Size& box) { change(box_, box); }
    TextAlignment getHorizontalAlignment() const { return alignment_; }
    void setHorizontalAlignment(TextAlignment alignment) { change(alignment_, alignment); }
    VerticalTextAlignment getVerticalAlignment() const { return verticalAlignment_; }
    void setVerticalAlignment(VerticalTextAlignment alignment) { change(verticalAlignment_, alignment); }

protected:
    // Called after each change; draws the text into the texture.
    virtual void redrawText();

private:
    template <class Setting>
    void change(Setting& setting, const Setting& value) {
        if (setting == value) return;
        setting = value;
        redrawText();
    }

    std::string text_, font_ = kDefaultFont;
    float fontSize_ = kDefaultSize;
    Size box_;
    TextAlignment alignment_ = TextAlignment::Center;
    VerticalTextAlignment verticalAlignment_ = VerticalTextAlignment::Top;
};

}  // namespace engine
