// A column of text items for the developer tools, known by their tags. Its owner asks in every frame what was
// tapped or is held.
#pragma once

#include <optional>
#include <string>

#include "engine/ui/menu.h"

class DebugMenu : public engine::Menu {
public:
    // What of an item stands at the menu's x.
    enum class kBasePos { Left, Right, Centre };
    static constexpr int kNoItem = -1, kAllItems = -1;
    static constexpr int kLeftHalf = 0, kRightHalf = 1;

    // The items run downwards from the position.
    static DebugMenu* create(kBasePos basePos, engine::Point position);

    // ---- Items. A tag that none has does nothing.
    int fontSize = 22;  // both for the items to come
    float lineSpacing = 0;
    void setItem(int tag, const std::string& text, bool enabled);
    engine::MenuItemLabel* getMenuItem(int tag) const { return getChildByTag<engine::MenuItemLabel>(tag); }
    void setItemFunc(int tag, engine::MenuItem::Handler handler);
    void setItemColor(int tag, engine::Color color);
    void changeItemLabel(int tag, const std::string& text);
    using Menu::setVisible;
    void setVisible(int tag, bool visible);

    // ---- Asking. Times are milliseconds.
    // A tap is told once.
    int getSelectedItemTag();
    // The half of its item in which the last tap ended.
    int getTapPosition() const { return tapPosition_; }
    int getLongTapItemTag() const { return tapStart_ ? selectedTag() : kNoItem; }
    int getTapTime() const;
    // True at most once within the interval: the beat of a held item.
    bool checkKeyRepat(int interval);

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    void touchEnded(engine::Touch* touch, engine::Event* event) override;
    void touchCancelled(engine::Touch* touch, engine::Event* event) override;

private:
    float getItemPositonX(const engine::Node* label) const;
    int selectedTag() const { return getSelectedItem() ? getSelectedItem()->getTag() : kNoItem; }

    kBasePos basePos_ = kBasePos::Left;
    bool selected_ = false;
    int tapPosition_ = kLeftHalf;
    // Seconds of the engine's clock.
    std::optional<double> tapStart_;  // while the finger stays on its item
    double repeatMark_ = 0;
};
