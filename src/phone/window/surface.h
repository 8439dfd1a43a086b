// The surface that the game draws on, with a GL context. It is either a window or offscreen. If GL isn't
// available, a warning is logged, and the game runs without drawing.
#pragma once

#include <SDL.h>

#include <optional>
#include <string>

#include "engine/draw/image.h"

namespace phone::window {

class Surface {
public:
    // `width` and `height` are in pixels. The window is enlarged by the desktop's scale factor, but shrunk to
    // fit on the screen if necessary. The aspect ratio stays the same. The player can resize the window.
    Surface(int width, int height, bool visible, const std::string& title);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    // Sets the icon for the title bar and the taskbar.
    void setIcon(engine::Image icon);

    bool isVisible() const { return visible_; }
    // Returns the window ID used in SDL events, or 0 if there is no window.
    unsigned getWindowId() const { return window_ ? SDL_GetWindowID(window_) : 0; }
    bool canDraw() const { return context_ != nullptr; }
    // The current size in pixels.
    int getWidth() const { return width_; }
    int getHeight() const { return height_; }
    // Returns the number of pixels per unit of window coordinates. It is greater than 1 on high-resolution
    // screens.
    float getPixelsPerUnit() const { return pixelsPerUnit_; }

    // Updates the size after the window has been resized.
    void measure();
    // Shows the finished frame in the window.
    void present();
    // Destroys all GL objects and creates a new context.
    void loseContext();
    // Returns everything drawn since the last `present`, with the top row first. Returns nullopt if there is
    // no GL context.
    std::optional<engine::Image> read() const;

private:
    bool open(int width, int height, const std::string& title);
    void close();
    void makeContext();

    bool visible_;
    int width_, height_;
    float pixelsPerUnit_ = 1;
    SDL_Window* window_ = nullptr;
    SDL_GLContext context_ = nullptr;
};

}  // namespace phone::window
