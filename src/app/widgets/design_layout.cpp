#include "app/widgets/design_layout.h"

#include <array>

#include "app/widgets/screen.h"

using namespace engine;

namespace {

constexpr int kMenuTag = 0;
constexpr float kPixelsPerPoint = 2, kTableScreenHeight = 480;

// `named` is the corner that the sheet's coordinates refer to. `anchor` is the node's anchor point. Both are
// fractions of the element's size.
struct Corner {
    Point named, anchor;
};

Corner cornerOf(NodeLayout::kType kind) {
    using namespace screen;
    static constexpr std::array<Corner, NodeLayout::kCentre> kCorners{{
        {kTopLeft, kMiddle},
        {kBottomLeft, kMiddle},
        {kBottomLeft, kMiddle},
        {kBottomRight, kMiddle},
        {kTopLeft, kTopLeft},
        {kBottomLeft, kBottomLeft},
        {kTopRight, kTopRight},
        {kBottomRight, kBottomRight},
    }};
    return kind < NodeLayout::kCentre ? kCorners[kind] : Corner{kMiddle, kMiddle};
}

}  // namespace

Point NodeLayout::convertPosition(kType kind, const Rect& element, float x, float y) {
    const Corner corner = cornerOf(kind);
    const Point toAnchor = corner.anchor - corner.named;
    return {x / kPixelsPerPoint + toAnchor.x * element.size.width,
            screen::size().height - y / kPixelsPerPoint + toAnchor.y * element.size.height};
}

void NodeLayout::setPosition(kType kind, const Rect& element, float x, float y, Node* node) {
    node->setAnchorPoint(cornerOf(kind).anchor);
    node->setPosition(convertPosition(kind, element, x, y));
}

// ---- The button

SpriteButton* SpriteButton::create() {
    return createWith<SpriteButton>([](SpriteButton& button) { return button.init(); });
}

bool SpriteButton::createUI(const std::string& picture, float x, float y, int tag) {
    if (!build(Sprite::create(picture), Sprite::create(picture), tag)) return false;
    setPosition(x, y);
    return true;
}

bool SpriteButton::createUI(const std::string& picture, float x, float y, const Data& data) {
    if (!createUI(picture, x, y)) return false;
    setTarget(data);
    return static_cast<bool>(data);
}

bool SpriteButton::createUIDesigner(const std::string& picture, float x, float y, int tag) {
    if (!createUI(picture, x, y, tag)) return false;
    setPosition(NodeLayout::convertPosition(NodeLayout::kTopLeft, getNormalSprite()->getTextureRect(), x, y));
    return true;
}

bool SpriteButton::createUIFromExcel(const std::string& picture, float x, float y, const Data& data) {
    return createUIFromExcelSub(Sprite::create(picture), Sprite::create(picture), x, y, data);
}

bool SpriteButton::createUIFromExcelSub(Sprite* normal, Sprite* pressed, float x, float y, const Data& data) {
    if (!build(normal, pressed, 0)) return false;
    const auto [width, height] = normal->getTextureRect().size;
    setPosition(x + width / 2, kTableScreenHeight - height / 2 - y);
    setTarget(data);
    return true;
}

bool SpriteButton::build(Sprite* normal, Sprite* pressed, int tag) {
    if (!normal || !pressed || tag < 0) return false;
    pressed->setColor(ZQButton::kInactiveColor);
    itemTag_ = tag;
    Menu* const menu = screen::add(this, Menu::create(), {.tag = kMenuTag});
    screen::add(menu, MenuItemSprite::create(normal, pressed), {.tag = tag});
    return true;
}

Menu* SpriteButton::getMenu() const {
    return getChildByTag<Menu>(kMenuTag);
}

MenuItemSprite* SpriteButton::getMenuItemSprite() const {
    return getMenu() ? getMenu()->getChildByTag<MenuItemSprite>(itemTag_) : nullptr;
}

Sprite* SpriteButton::getPicture(int tag) const {
    return getMenuItemSprite() ? getMenuItemSprite()->getChildByTag<Sprite>(tag) : nullptr;
}

void SpriteButton::setTouchEnable(bool enabled) {
    if (Menu* const menu = getMenu()) menu->setTouchEnabled(enabled);
}

void SpriteButton::setTarget(const Data& data) {
    if (MenuItem* const item = getMenuItemSprite()) item->setHandler(data);
}

void SpriteButton::setSpriteTextureRect(const Rect& rect) {
    if (MenuItem* const item = getMenuItemSprite()) item->setContentSize(rect.size);
    for (Sprite* const picture : {getNormalSprite(), getSelectedSprite()})
        if (picture) picture->setTextureRect(rect);
}

void SpriteButton::setAlpha(unsigned char opacity) {
    if (MenuItemSprite* const item = getMenuItemSprite()) item->setOpacity(opacity);
}

Color SpriteButton::getColor() const {
    return getMenuItemSprite() ? getMenuItemSprite()->getColor() : kWhite;
}

void SpriteButton::setColor(const Color& color) {
    if (MenuItemSprite* const item = getMenuItemSprite()) item->setColor(color);
}
