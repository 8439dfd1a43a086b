// An overlay for the developer tools. It is unseen and lets touches through until two fingers swipe down;
// then it shows its menu on a dark panel and takes every touch. What the items do is up to who derives from
// it.
// Offered by the library; this game does not call it.
#pragma once

#include <array>

#include "app/debug/debug_menu.h"

// Two thirds of the window wide. Swallows all touches while it is visible.
class DebugMenuBg : public engine::ColorLayer {
public:
    static DebugMenuBg* create();
    bool touchBegan(engine::Touch*, engine::Event*) override { return isVisible(); }
};

class DebugLayer : public engine::Layer {
public:
    template <class Overlay = DebugLayer>
    static Overlay* create() {
        return engine::createWith<Overlay>([](DebugLayer& layer) { return layer.mInit(); });
    }

    void mOpen() { show(true); }
    void mClose() { show(false); }

    bool touchBegan(engine::Touch*, engine::Event*) override { return open_; }
    void touchesBegan(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesMoved(const engine::TouchSet& touches, engine::Event* event) override;
    void touchesEnded(const engine::TouchSet& touches, engine::Event* event) override;

protected:
    virtual void setItems();
    // In every frame: the place to ask the menu.
    virtual void updateScene(float seconds) {}

    DebugMenu* menu_ = nullptr;  // its child

private:
    struct Finger {
        std::optional<float> beganY, movedY;
    };

    bool mInit();
    void show(bool open);
    void recordHeights(const engine::TouchSet& touches, std::optional<float> Finger::*height);

    DebugMenuBg* panel_ = nullptr;  // its child
    std::array<Finger, 2> fingers_;
    bool open_ = false;
};
