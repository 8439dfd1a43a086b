// Helpers for screens that are laid out in a design sheet. Design sheets use double-resolution pixels, with
// the origin at the top left and y pointing down.
//
// Part of the library, but not used by this game.
#pragma once

#include <string>

#include "engine/ui/menu.h"

class NodeLayout {
public:
    // The corner of an element that the sheet's coordinates refer to. The first four values leave the node's
    // anchor point in the centre. The others move the anchor point to that corner.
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

    // The size of `element` is in points. `x` and `y` are in pixels of the design sheet.
    static engine::Point convertPosition(kType kind, const engine::Rect& element, float x, float y);
    static void setPosition(kType kind, const engine::Rect& element, float x, float y, engine::Node* node);
    static void setSpritePosition(kType kind, float x, float y, engine::Sprite* sprite) {
        setPosition(kind, sprite->getTextureRect(), x, y, sprite);
    }
};

// An image button with its own Menu node, so it can be added to any node. It is darkened while pressed. If
// the tag is negative or a picture is missing, `createUI` returns false and creates nothing.
class SpriteButton : public engine::Node {
public:
    using Data = engine::MenuItem::Handler;
    static SpriteButton* create();

    // (x, y) is the centre of the button, in points.
    bool createUI(const std::string& picture, float x, float y, int tag = 0);
    // Creates the button even if the handler is empty, but returns false in that case.
    bool createUI(const std::string& picture, float x, float y, const Data& data);
    // (x, y) is the top left corner of the button in the design sheet.
    bool createUIDesigner(const std::string& picture, float x, float y, int tag);
    // (x, y) is the top left corner of the button, in points from the top left of a screen that is 480 points
    // high.
    bool createUIFromExcel(const std::string& picture, float x, float y, const Data& data);
    bool createUIFromExcelSub(engine::Sprite* normal, engine::Sprite* pressed, float x, float y,
                              const Data& data);

    // Before the button has been created, the getters return null and the setters do nothing.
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
