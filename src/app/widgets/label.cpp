#include "app/widgets/label.h"

#include "app/widgets/descendants.h"

using namespace engine;

namespace {

constexpr float kSmallerBy = 1;
constexpr int kShadowZ = -1;

}  // namespace

ZQLabelTTF* ZQLabelTTF::create(const std::string& text, const std::string& font, float size, const Size& box,
                               TextAlignment alignment, VerticalTextAlignment vertical) {
    return createWith<ZQLabelTTF>([&](ZQLabelTTF& label) {
        return label.initWithString(text, font, size - kSmallerBy, box, alignment, vertical);
    });
}

ZQLabelTTF* ZQLabelTTF::create() {
    return createWith<ZQLabelTTF>([](ZQLabelTTF& label) { return label.init(); });
}

void ZQLabelTTF::setString(const char* text) {
    TextLabel::setString(text);
    for (const Ref<ZQLabelTTF>& shadow : shadows_) shadow->setString(getString());
}

void ZQLabelTTF::setOpacity(unsigned char opacity) {
    for (Tinted* const descendant : descendantsOf<Tinted>(this)) descendant->setOpacity(opacity);
    TextLabel::setOpacity(opacity);
}

void ZQLabelTTF::setShadow(const Color& color, const Point& offset, float opacity) {
    ZQLabelTTF* const shadow = createWith<ZQLabelTTF>([&](ZQLabelTTF& copy) {
        return copy.initWithString(getString(), getFontName(), getFontSize(), {}, getHorizontalAlignment(),
                                   getVerticalAlignment());
    });
    if (!shadow) return;
    shadow->setScale(getScaleX(), getScaleY());
    shadow->setColor(color);
    shadow->setPosition(Point{getContentSize().width / 2, getContentSize().height / 2} + offset);
    shadow->setOpacity(static_cast<unsigned char>(static_cast<int>(opacity * 255)));
    addChild(shadow, kShadowZ);
    shadows_.emplace_back(shadow);
}

void ZQLabelTTF::setDoubleShadow(const Color& color1, const Point& offset1, float opacity1,
                                 const Color& color2, const Point& offset2, float opacity2) {
    setShadow(color1, offset1, opacity1);
    setShadow(color2, offset2, opacity2);
}

void ZQLabelTTF::setStroke(const Color& color, float width, float opacity) {
    setDoubleShadow(color, {width, width}, opacity, color, {-width, -width}, opacity);
}

void ZQLabelTTF::setMaxWidth(float maximum) {
    const float width = getTextureRect().size.width;
    if (width > maximum) setScaleX(maximum / width);
}

void ZQLabelTTF::align(TextAlignment alignment, float anchorX) {
    setHorizontalAlignment(alignment);
    setAnchorPoint({anchorX, 0.5f});
}
