// The phone's glass: a window that fits the screen, or a surface that nobody sees, and the GL context on it.
// Without GL it says so once, and the game goes on without pictures.
#pragma once

#include <SDL.h>

#include <optional>
#include <string>

#include "engine/draw/image.h"

namespace phone::window {

class Surface {
public:
    // Pixels, more of them where the desktop shows all things larger; a window that would not fit the screen
    // becomes smaller in the same shape. The player may give it any other size.
    Surface(int width, int height, bool visible, const std::string& title);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    // For the desktop's title bar and its list of windows.
    void setIcon(engine::Image icon);

    bool isVisible() const { return visible_; }
    // As the window's events carry it.
    unsigned getWindowId() const { return window_ ? SDL_GetWindowID(window_) : 0; }
    bool canDraw() const { return context_ != nullptr; }
    // Of the surface, as the game gets them.
    int getWidth() const { return width_; }
    int getHeight() const { return height_; }
    // From the window's own units, which are larger than a pixel on fine screens.
    float getPixelsPerUnit() const { return pixelsPerUnit_; }

    // Takes the size that the window has now.
    void measure();
    // Shows what has been drawn.
    void present();
    // Every GL object is gone; a fresh context takes the place.
    void loseContext();
    // What has been drawn since the last `present`, rows from the top.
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
