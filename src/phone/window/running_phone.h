// The phone in use: a window in the shape of its glass (or none), sound, fingers and keys, and the loop that
// runs the game. The program `game` runs it by the clock; play-throughs run it frame by frame on a clock of
// their own.
//
//     phone::window::RunningPhone phone(profile);
//     if (phone.start()) phone.run();
//
// GL thread, which is the main thread. One at a time in a program.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/draw/image.h"
#include "phone/device/phone.h"
#include "phone/window/input.h"

namespace phone::window {

struct Options {
    // False: nothing is to be seen, pictures can be taken all the same.
    bool visible = true;
    std::string title = "Phone";
    std::optional<engine::Image> icon = {};
    // PEM file of the authorities whose pages are trusted; empty: those of the system.
    std::string certificateAuthority = {};
};

class RunningPhone {
public:
    explicit RunningPhone(device::Profile profile, Options options = {});
    ~RunningPhone();
    RunningPhone(const RunningPhone&) = delete;
    RunningPhone& operator=(const RunningPhone&) = delete;

    // Between construction and start its services can still be filled in.
    device::Phone& getPhone();
    Input& getInput();

    // Loads the game and shows its first scene with the next frame. False, with a log line, when there is no
    // game.
    bool start();
    // Until the game ends or the window is closed. `eachTurn` also comes while the phone is in the
    // background.
    void run(const std::function<void()>& eachTurn = {});
    // One turn of the loop, at once: window events, posted functions, touches and keys, the game's frame,
    // what the phone shows over it. In the background only the window's events. `draws` false leaves out all
    // that is only to be seen.
    void frame(bool draws = true);
    // Sleeps until the next frame is due by the real clock. False when the game is behind, so that this frame
    // had better go undrawn.
    bool awaitNextFrame();
    bool hasEnded() const;

    void enterBackground();
    void enterForeground();
    // The phone takes every GL object away and gives a fresh surface.
    void loseContext();
    // The window has another size: the game fills it, and open pages and movies keep their place over it.
    void fitWindow();

    // What the glass shows now, rows from the top. Nothing without GL.
    std::optional<engine::Image> takePicture();

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

}  // namespace phone::window
