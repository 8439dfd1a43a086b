// A simulated phone with sound, input, a main loop and, optionally, a window. The program `game` runs it in
// real time. Tests run it frame by frame with their own clock.
//
//     phone::window::RunningPhone phone(profile);
//     if (phone.start()) phone.run();
//
// Use this class only on the main thread, which is also the GL thread. Only one RunningPhone may exist at a
// time.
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
    // If false, there is no window, but screenshots still work.
    bool visible = true;
    std::string title = "Phone";
    std::optional<engine::Image> icon = {};
    // PEM file with the certificate authorities to trust for web pages. If it is empty, the system's
    // certificate authorities are trusted.
    std::string certificateAuthority = {};
};

class RunningPhone {
public:
    explicit RunningPhone(device::Profile profile, Options options = {});
    ~RunningPhone();
    RunningPhone(const RunningPhone&) = delete;
    RunningPhone& operator=(const RunningPhone&) = delete;

    // Before calling `start`, you can replace functions of the phone, such as `loadPage`.
    device::Phone& getPhone();
    Input& getInput();

    // Starts the game. The first scene appears in the next frame. Logs an error and returns false if there is
    // no game.
    bool start();
    // Runs the game until it ends or the window is closed. Calls `eachTurn` after each iteration of the main
    // loop, even while the phone is in the background.
    void run(const std::function<void()>& eachTurn = {});
    // Runs one iteration of the main loop without waiting: handles window events, queued tasks and input, and
    // then runs and draws a frame of the game. In the background, handles only window events. If `draws` is
    // false, skips everything that only affects the picture.
    void frame(bool draws = true);
    // Sleeps until the next frame is due. Returns false if the game is running late and the next frame should
    // not be drawn.
    bool awaitNextFrame();
    bool hasEnded() const;

    void enterBackground();
    void enterForeground();
    // Simulates the loss of the GL context: destroys all GL objects and gives the game a new surface.
    void loseContext();
    // Call this when the window has been resized. Scales the game to fill the window, and moves open web
    // pages and movies with it.
    void fitWindow();

    // Takes a screenshot of the game and everything on top of it, with the top row first. Returns nullopt if
    // there is no GL context.
    std::optional<engine::Image> takePicture();

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

}  // namespace phone::window
