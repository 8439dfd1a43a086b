// A layer of items. It claims a touch only while it waits, is visible with all its ancestors, enabled, and
// has a visible, enabled item under the finger; everything else falls through. When the finger leaves the
// glass the item is unselected, then activated, then the menu waits again: the handler may remove the menu.
#pragma once

#include "engine/scene/layer.h"
#include "engine/ui/menu_items.h"

namespace engine {

enum class MenuState { Waiting = 0, TrackingTouch = 1 };

class Menu : public Layer, public Tinted {
public:
    static constexpr int kDefaultPriority = -128;
    static constexpr float kDefaultPadding = 5;

    // Stands in the middle of the window until it is placed; items count from there.
    static Menu* create();
    static Menu* create(const std::vector<MenuItem*>& items);
    template <class... Items>
    static Menu* create(MenuItem* first, Items*... more) {
        return create(std::vector<MenuItem*>{first, more...});
    }
    Menu();
    bool init() override;
    virtual bool initWithItems(const std::vector<MenuItem*>& items);

    bool isEnabled() const { return enabled_; }
    void setEnabled(bool enabled) { enabled_ = enabled; }
    // An activated item stays the selected one until the next touch.
    // Both may be set from outside: the touch lock puts a menu back to waiting without an item.
    MenuState getState() const { return state_; }
    void setState(MenuState state) { state_ = state; }
    MenuItem* getSelectedItem() const { return selectedItem_.get(); }
    void setSelectedItem(MenuItem* item) { selectedItem_ = item; }

    // Centred on the menu's position; overwrites both coordinates of the items.
    void alignItemsHorizontally(float padding = kDefaultPadding);
    void alignItemsVertically(float padding = kDefaultPadding);  // the first item on top

    // Switched off, it will not hear the end of a touch under way, so it waits again.
    void setTouchEnabled(bool enabled) override;
    bool touchBegan(Touch* touch, Event* event) override;
    void touchMoved(Touch* touch, Event* event) override;
    void touchEnded(Touch* touch, Event* event) override;
    void touchCancelled(Touch* touch, Event* event) override;
    void exit() override;
    // A removed item is no longer the selected one.
    void removeChild(Node* child, bool cleanUp = true) override;
    void removeAllChildren(bool cleanUp = true) override;

    // Reach the items.
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;
    Color getColor() override { return color_; }
    void setColor(const Color& color) override;

    // The first visible, enabled item in child order under the touch, after all scales.
    virtual MenuItem* itemForTouch(Touch* touch);

private:
    MenuState state_ = MenuState::Waiting;
    Ref<MenuItem> selectedItem_;
    bool enabled_ = true;
    unsigned char opacity_ = 255;
    Color color_;
};

}  // namespace engine
