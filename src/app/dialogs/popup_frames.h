// The two frames of the game's windows: one that grows around its content, with title plate and button row,
// and one of a given height, in two widths, which screens fill themselves. An empty title has no plate.
#pragma once

#include <string>
#include <vector>

#include "engine/ui/menu.h"

class ZQDialogCommonLayout {
public:
    using MenuItems = std::vector<engine::MenuItem*>;
    static constexpr float kContentWidth = 240;

    // A wrapped text, in a layer of its size.
    static engine::Layer* createContent(const std::string& text);
    // Side by side.
    static engine::Menu* createMenu(const MenuItems& items);
    // As high as the content needs; the menu may be null. Its position is the middle of the frame.
    static engine::Layer* buildPopup(const std::string& title, engine::Node* content, engine::Menu* menu);

    // ---- The steps of `buildPopup`; false when there is nothing to add.
    static engine::Layer* createBGLayer(float contentHeight);
    static bool setTitle(const std::string& title, engine::Node* frame);
    static bool setContent(engine::Node* content, engine::Node* frame);
    static bool setMenu(engine::Menu* menu, engine::Node* frame);
};

class ZQPopupFactory {
public:
    static ZQPopupFactory* getInstance();

    // In the middle of the window's width, with its lower edge at y.
    static engine::Layer* createPopup(const std::string& title, float height, float y, bool small);
    static engine::Layer* createPopup(float height, float y, bool small);
    // Wide, and in the middle of the window's height too.
    static engine::Layer* createCentredPopup(const std::string& title, float height);
    static void setTitle(const std::string& title, engine::Node* frame);
};
