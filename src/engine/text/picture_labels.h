// Labels whose signs come from a picture: with a ".fnt" description, or as a plain grid of equal cells.
#pragma once

#include <map>
#include <memory>

#include "engine/nodes/sprite.h"
#include "engine/text/text_layout.h"

namespace engine {

// What both kinds share: signs as quads of one texture, laid out anew when the text changes. The content size
// follows.
class PictureLabel : public Node, public Tinted, public HasText {
public:
    void setString(const char* text) override;
    const char* getString() override { return text_.c_str(); }
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    Color getColor() override { return color_; }
    void setColor(const Color& color) override;
    void draw() override;

protected:
    PictureLabel() { setAnchorPoint({0.5f, 0.5f}); }
    virtual void layOut() = 0;
    // Begins a layout of this size; signs are then put in with their top left corner, in points.
    void clearCharacters(const Size& size);
    void addCharacter(const Rect& inPicture, Point topLeft);

    std::string text_;
    Ref<Texture> texture_;

private:
    ColorA tintOfCorners() const;
    void recolor();
    std::vector<Quad> quads_;
    Color color_;
    unsigned char opacity_ = 255;
};

// The text form of a bitmap font: signs with rectangle, offset and advance, kerning pairs, line height.
struct BitmapFont {
    struct Glyph {
        Rect rect;  // pixels from the picture's top left
        float offsetX = 0, offsetY = 0, advance = 0;
    };
    std::map<char32_t, Glyph> characters;
    std::map<std::pair<char32_t, char32_t>, float> kerning;
    float lineHeight = 0;
    std::string picture;
    // Null when the file is missing or no font. Files stay in memory once read.
    static std::shared_ptr<const BitmapFont> load(const std::string& file);
    static std::shared_ptr<const BitmapFont> parse(std::string_view description);
};

class BitmapLabel : public PictureLabel {
public:
    // Width in points wraps at blanks; 0 doesn't. Null when the font or its picture is missing.
    static BitmapLabel* create(const std::string& text, const std::string& fontFile, float width = 0,
                               TextAlignment alignment = TextAlignment::Left);
    static BitmapLabel* create();  // shows nothing until it gets a font file
    bool initWithString(const std::string& text, const std::string& fontFile, float width,
                        TextAlignment alignment);
    const std::string& getFontFile() const { return fontFile_; }
    // A missing font changes nothing.
    void setFontFile(const std::string& fontFile);

private:
    bool loadFont(const std::string& fontFile);
    void layOut() override;
    std::string fontFile_;
    std::shared_ptr<const BitmapFont> font_;
    float width_ = 0;
    TextAlignment alignment_ = TextAlignment::Left;
};

// Cells of one size (in points) in reading order, beginning with `firstCharacter`. Signs without a cell leave
// theirs empty.
class CellLabel : public PictureLabel {
public:
    static CellLabel* create(const std::string& text, const std::string& picture, int cellWidth,
                             int cellHeight, char firstCharacter);
    bool initWithString(const std::string& text, const std::string& picture, int cellWidth, int cellHeight,
                        char firstCharacter);

private:
    void layOut() override;
    Size cell_;
    char firstCharacter_ = '+';
};

}  // namespace engine
