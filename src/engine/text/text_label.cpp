#include "engine/text/text_label.h"

namespace engine {

TextLabel* TextLabel::create(const std::string& text, const std::string& font, float size, const Size& box,
                             TextAlignment alignment, VerticalTextAlignment verticalAlignment) {
    return createWith<TextLabel>([&](TextLabel& label) {
        return label.initWithString(text, font, size, box, alignment, verticalAlignment);
    });
}

TextLabel* TextLabel::create() {
    return createWith<TextLabel>([](TextLabel& label) { return label.init(); });
}

bool TextLabel::init() {
    return initWithString("", kDefaultFont, kDefaultSize);
}

bool TextLabel::initWithString(const std::string& text, const std::string& font, float size, const Size& box,
                               TextAlignment alignment, VerticalTextAlignment verticalAlignment) {
    if (!Sprite::init()) return false;
    text_ = text;
    font_ = font;
    fontSize_ = size;
    box_ = box;
    alignment_ = alignment;
    verticalAlignment_ = verticalAlignment;
    redrawText();
    return true;
}

void TextLabel::setString(const char* text) {
    if (!text) text = "";
    if (text_ == text) return;
    // Copy the string, because `text` may point into text_.
    text_ = std::string(text);
    redrawText();
}

void TextLabel::redrawText() {
    const float scale = getContentScaleFactor();
    const TextStyle style{
        font_, fontSize_ * scale, {box_.width * scale, box_.height * scale}, alignment_, verticalAlignment_};
    const TextLayout layout = layOutText(text_, style);
    Image image = drawText(layout, style);

    // Create a new texture for each change. The old one may still be queued for drawing, or be used by
    // another sprite.
    Ref<Texture> texture;
    if (!image.pixels.empty()) {
        texture = Ref<Texture>::adopt(new Texture);
        texture->initWithImage(std::move(image));
        // After a context loss, draw the text again instead of keeping a copy of the image in memory.
        texture->setRestorer([text = text_, style](Texture& lost) {
            lost.replaceImage(drawText(layOutText(text, style), style));
        });
    }
    setTexture(texture.get());
    setTextureRect({0, 0, layout.size.width / scale, layout.size.height / scale});
}

}  // namespace engine
