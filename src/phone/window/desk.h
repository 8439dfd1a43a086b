// What happens on the desk, as the phone feels it: the mouse is a finger, a touch screen gives all of its
// fingers, Escape is the back key, minimising sends the game to the background, and both share the clipboard.
#pragma once

#include <SDL.h>

#include <optional>
#include <vector>

#include "phone/window/glass.h"
#include "phone/window/input.h"

namespace phone::window {

class RunningPhone;

class Desk {
public:
    // How the second finger comes to the mouse, for --help.
    static constexpr const char* kSecondFinger =
        "Hold Ctrl while you press the mouse button to put a second finger beside the first.";

    Desk(RunningPhone& phone, const Glass& glass) : phone_(phone), glass_(glass) {}

    void handleEvents();
    // Returns early when something happens.
    void waitForEvent(int milliseconds);
    bool isClosed() const { return closed_; }

    // Nothing where no text was copied.
    static java::Text readClipboard();
    static void writeClipboard(const java::Text& text);

private:
    void handle(const SDL_Event& event);
    void handleMouse(const SDL_Event& event);
    void handleFinger(const SDL_TouchFingerEvent& event);
    void handleKey(const SDL_KeyboardEvent& event);
    engine::Point toPixel(int x, int y) const;
    engine::Point beside(engine::Point pixel) const;

    RunningPhone& phone_;
    const Glass& glass_;
    bool closed_ = false, pressed_ = false, second_ = false, withCtrl_ = false;
    std::vector<std::optional<SDL_FingerID>> fingers_;  // the place in the list is the game's number
};

}  // namespace phone::window
