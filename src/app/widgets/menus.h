// The menus of the game's own buttons: a press that slides off its button is over, and no other begins.
#pragma once

#include <vector>

#include "engine/ui/menu.h"

// Stands at its parent's origin.
class MenuEx : public engine::Menu {
public:
    static MenuEx* create(const std::vector<engine::MenuItem*>& items = {});
    template <class... Items>
    static MenuEx* create(engine::MenuItem* first, Items*... more) {
        return create(std::vector<engine::MenuItem*>{first, more...});
    }

    // Of the item under the present touch; -1 without one.
    int getSelectedItemTag() const;
    void touchMoved(engine::Touch* touch, engine::Event* event) override;
    // None on a list that runs on after a flick: that finger is the list's.
    engine::MenuItem* itemForTouch(engine::Touch* touch) override;
};

// Leaves the picture of a pressed ZQButton alone. Stands in the middle of the window until it is placed.
class MenuSpriteButtonQuib : public MenuEx {
public:
    static MenuSpriteButtonQuib* createWithArray(const std::vector<engine::MenuItem*>& items);
    template <class... Items>
    static MenuSpriteButtonQuib* create(Items*... items) {
        return createWithArray({items...});
    }

    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
};
