// Labels whose signs come from a picture: with a ".fnt" description, or as a plain grid of equal cells.
#pragma once

#include <map>
#include <memory>

#include "engine/nodes/sprite.h"
#include "engine/text/text_layout.h"

namespace engine {

// The text form of a bitmap font: signs with rectangle, offset and advance, kerning pairs, line height.
struct BitmapFont {
    struct Sign {
        Rect rect;  // pixels from the picture's top left
        float offsetX = 0, offsetY = 0, advance = 0;
    };
    std::map<char32_t, Sign> signs;
    std::map<std::pair<char32_t, char32_t>, float> kerning;
    float lineHeight = 0;
    std::string picture;
    // Null when the file is missing or no font. Files stay in memory once read.
    static std::shared_ptr<const BitmapFont> load(const std::string& file);
};

class BitmapLabel : public Node, public Tinted, public Texted {
public:
    // Width in points wraps; 0 doesn't. Null when the font or its picture is missing.
    static BitmapLabel* create(const std::string& text, const std::string& fontFile, float width = 0,
                               TextAlignment alignment = TextAlignment::Left);
    BitmapLabel();
    bool initWithString(const std::string& text, const std::string& fontFile, float width, TextAlignment alignment);

    void setString(const char* text) override;
    const char* getString() override { return text_.c_str(); }
    const std::string& getFontFile() const { return fontFile_; }
    void setFontFile(const std::string& fontFile);
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    Color getColor() override { return color_; }
    void setColor(const Color& color) override;
    void draw() override;

private:
    void layOut();
    std::string text_, fontFile_;
    std::shared_ptr<const BitmapFont> font_;
    Ref<Texture> texture_;
    std::vector<Quad> quads_;
    float width_ = 0;
    TextAlignment alignment_ = TextAlignment::Left;
    Color color_;
    unsigned char opacity_ = 255;
};

// Cells of one size in reading order, beginning with `firstSign`.
class CellLabel : public Node, public Tinted, public Texted {
public:
    static CellLabel* create(const std::string& text, const std::string& picture, int cellWidth, int cellHeight,
                             char firstSign);
    CellLabel();
    bool initWithString(const std::string& text, const std::string& picture, int cellWidth, int cellHeight,
                        char firstSign);
    void setString(const char* text) override;
    const char* getString() override { return text_.c_str(); }
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    Color getColor() override { return color_; }
    void setColor(const Color& color) override;
    void draw() override;

private:
    void layOut();
    std::string text_;
    Ref<Texture> texture_;
    std::vector<Quad> quads_;
    Size cell_;
    char firstSign_ = '+';
    Color color_;
    unsigned char opacity_ = 255;
};

}  // namespace engine
