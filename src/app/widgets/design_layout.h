// For screens that are laid out from a design sheet, which measures in pixels of double resolution from the
// top left, y downwards.
// Offered by the library; this game does not call it.
#pragma once

#include <string>

#include "engine/ui/menu.h"

class NodeLayout {
public:
    // Which corner of the element the sheet's position names. The first four leave the anchor in the middle,
    // the others put it on that corner.
    enum kType {
        kTopLeft = 0,
        kBottomLeft = 1,
        kBottomLeftToo = 2,
        kBottomRight = 3,
        kAnchoredTopLeft = 4,
        kAnchoredBottomLeft = 5,
        kAnchoredTopRight = 6,
        kAnchoredBottomRight = 7,
        kCentre = 8,
    };

    // The element's size is in points.
    static engine::Point convertPosition(kType kind, const engine::Rect& element, float x, float y);
    static void setPosition(kType kind, const engine::Rect& element, float x, float y, engine::Node* node);
    static void setSpritePosition(kType kind, float x, float y, engine::Sprite* sprite) {
        setPosition(kind, sprite->getTextureRect(), x, y, sprite);
    }
};

// One picture as a button with its own menu; darker while it is pressed. A `createUI` that answers false
// for a negative tag or a missing picture has made nothing.
class SpriteButton : public engine::Node {
public:
    using Data = engine::MenuItem::Handler;
    static SpriteButton* create();

    // Its middle at (x, y) points.
    bool createUI(const std::string& picture, float x, float y, int tag = 0);
    // False for an empty handler too, though the button is made.
    bool createUI(const std::string& picture, float x, float y, const Data& data);
    // Its top left corner at (x, y) of a design sheet.
    bool createUIDesigner(const std::string& picture, float x, float y, int tag);
    // Its top left corner at (x, y) points from the top left of a screen 480 points high.
    bool createUIFromExcel(const std::string& picture, float x, float y, const Data& data);
    bool createUIFromExcelSub(engine::Sprite* normal, engine::Sprite* pressed, float x, float y,
                              const Data& data);

    // Null until it is made; the setters then do nothing.
    engine::Menu* getMenu() const;
    engine::MenuItemSprite* getMenuItemSprite() const;
    engine::Sprite* getNormalSprite() const { return getPicture(engine::MenuItemSprite::kTagNormal); }
    engine::Sprite* getSelectedSprite() const { return getPicture(engine::MenuItemSprite::kTagSelected); }

    void setTouchEnable(bool enabled);
    void setTarget(const Data& data);
    void setSpriteTextureRect(const engine::Rect& rect);
    void setAlpha(unsigned char opacity);
    engine::Color getColor() const;
    void setColor(const engine::Color& color);

private:
    bool build(engine::Sprite* normal, engine::Sprite* pressed, int tag);
    engine::Sprite* getPicture(int tag) const;

    int itemTag_ = 0;
};
