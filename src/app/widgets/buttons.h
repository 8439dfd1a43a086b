// The game's push button and its toggle. A press shrinks and grows back, sounds, and calls the handler 0.3 s
// after the tap, with the button as sender. Both live in a menu; see screen::addButton (screen.h).
#pragma once

#include <string>

#include "app/sound/sound_manager.h"
#include "engine/scene/action.h"
#include "engine/ui/menu_items.h"

// The press of all the game's buttons, and then `done`.
engine::FiniteAction* createPressAction(engine::FiniteAction* done);
// Ends one that is still under way, without its `done`.
void cancelPress(engine::Node* pressed);

// An item that a MenuItemExclusiveController can take in: it tells what a tap on it calls, and on whom.
class IExclusiveMenuItem {
public:
    virtual ~IExclusiveMenuItem() = default;
    virtual engine::MenuItem::Handler getFnSelector() = 0;
    engine::Object* getListener() { return getFnSelector().getTarget(); }
};

class ZQButton : public engine::MenuItemSprite, public IExclusiveMenuItem {
public:
    static constexpr engine::Color kInactiveColor{166, 166, 166};

    //     ZQButton::create("cmn_btn_ok.png", {this, &ShopScene::buy})
    // Null without the picture.
    static ZQButton* create(const std::string& picture, Handler handler = {});
    static ZQButton* create(engine::Sprite* sprite, Handler handler = {});
    using MenuItemSprite::init;
    bool init(engine::Sprite* sprite, Handler handler);

    // What a press moves: a caption that shall move along is its child.
    engine::Sprite* getImage() const { return image_; }
    // In place of the usual sound; empty is silent.
    void addPushSound(const std::string& name) { pushSound_ = name; }
    // An inactive button is grey; it still takes the touch, and does nothing.
    void setActive(bool active);
    bool isActive() const { return active_; }

    // A tap, and the end of its press, unless the button leaves the stage before. Taps between the two are
    // ignored.
    void pushStart(engine::Object* sender);
    void pushEnd(engine::Node* sender);
    bool isPushRunning() const { return pushRunning_; }
    void resetRunning() { pushRunning_ = false; }
    // Selects without touching the picture.
    bool mSelected();

    Handler getFnSelector() override { return {this, &ZQButton::pushStart}; }
    void exit() override;

private:
    engine::Sprite* image_ = nullptr;  // a child
    std::string pushSound_ = SoundManager::kDecideSound;
    Handler pushHandler_;
    bool pushRunning_ = false, active_ = true;
    engine::Color normalColor_;
};

// Shows the first picture at index 0, the second at 1. Silent and without the press until told otherwise. Its
// picture has changed before the handler hears of it: its press goes on when a scene that covered it is gone.
class ZQToggleButton : public engine::MenuItemToggle {
public:
    // Null when a picture is missing.
    static ZQToggleButton* create(const std::string& first, const std::string& second, Handler handler = {});
    static ZQToggleButton* create(engine::Sprite* first, engine::Sprite* second, Handler handler = {});
    using MenuItemToggle::init;
    bool init(const std::vector<engine::MenuItem*>& items, Handler handler);

    void addPushSound(const std::string& name) { pushSound_ = name; }
    void setAnimate(bool animate) { animate_ = animate; }

    void pushStart(engine::Object* sender);
    void pushEnd(engine::Node* sender) { pushHandler_(this); }

private:
    std::string pushSound_;
    Handler pushHandler_;
    bool animate_ = false;
};
