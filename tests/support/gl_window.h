// An offscreen window for tests that draw and read pixels. There is only one per process.
#pragma once

#include <SDL.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "engine/draw/gl_state.h"
#include "engine/draw/image.h"
#include "engine/draw/renderer.h"
#include "engine/draw/view.h"

namespace support {

class GlWindow {
public:
    // The size is in pixels. At 640 x 1136 pixels, one point of the game's design resolution covers 2 x 2
    // pixels.
    static GlWindow& open(int width = 640, int height = 1136) {
        static GlWindow& window = *new GlWindow;
        window.resize(width, height);
        window.clear();
        return window;
    }

    void clear(engine::ColorF color = {0, 0, 0, 1}) {
        engine::Renderer::shared().flush();
        glClearColor(color.r, color.g, color.b, color.a);
        glClear(GL_COLOR_BUFFER_BIT);
        glClearColor(0, 0, 0, 0);
    }

    // Simulates a phone that destroys the GL context. All GL objects are lost, and the test must have the
    // engine recreate any that it still needs.
    void loseContext() {
        SDL_GL_DeleteContext(context_);
        makeContext();
    }

    // Returns everything that has been drawn. The top row comes first.
    engine::Image picture() {
        engine::Renderer::shared().flush();
        engine::Image image;
        image.width = width_;
        image.height = height_;
        image.pixels.resize(std::size_t(width_) * std::size_t(height_) * 4);
        glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
        image.flipVertically();
        return image;
    }

    // Returns the colour of the pixel at a point of the design resolution.
    engine::ColorA at(float x, float y) {
        engine::Renderer::shared().flush();
        const engine::Point pixel = engine::View::shared().pointsToPixels({x, y});
        engine::ColorA color;
        glReadPixels(int(std::floor(pixel.x)), height_ - 1 - int(std::ceil(pixel.y) - 1), 1, 1, GL_RGBA,
                     GL_UNSIGNED_BYTE, &color);
        return color;
    }

    // Saves a screenshot if the environment variable PICTURES names a folder.
    void save(const std::string& name) {
        if (const char* folder = std::getenv("PICTURES"))
            picture().writePng(std::string(folder) + "/" + name + ".png");
    }

private:
    GlWindow() {
        SDL_setenv("SDL_VIDEODRIVER", "offscreen", 0);
        if (SDL_Init(SDL_INIT_VIDEO) != 0) fail("SDL_Init");
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    }

    void resize(int width, int height) {
        if (width == width_ && height == height_) return;
        SDL_Window* old = window_;
        width_ = width;
        height_ = height;
        window_ = SDL_CreateWindow("test", 0, 0, width, height, SDL_WINDOW_OPENGL);
        if (!window_) fail("SDL_CreateWindow");
        if (!context_)
            makeContext();
        else if (SDL_GL_MakeCurrent(window_, context_) != 0)
            fail("SDL_GL_MakeCurrent");
        if (old) SDL_DestroyWindow(old);
        engine::View::shared().setFrameSize(float(width), float(height));
        engine::View::shared().applyViewPort();
    }

    void makeContext() {
        context_ = SDL_GL_CreateContext(window_);
        if (!context_) fail("SDL_GL_CreateContext");
        engine::gl::setAvailable(true);
        engine::gl::setDefaults();
        engine::View::shared().applyViewPort();
    }

    [[noreturn]] static void fail(const char* what) {
        std::fprintf(stderr, "%s: %s\n", what, SDL_GetError());
        std::exit(1);
    }

    SDL_Window* window_ = nullptr;
    SDL_GLContext context_ = nullptr;
    int width_ = 0, height_ = 0;
};

// Returns true if red, green and blue each differ by at most `tolerance`.
inline bool near(engine::ColorA a, engine::ColorA b, int tolerance = 2) {
    return std::abs(a.r - b.r) <= tolerance && std::abs(a.g - b.g) <= tolerance &&
           std::abs(a.b - b.b) <= tolerance;
}

// These functions create a picture, either in a single colour or from a function that returns the colour of
// each pixel.
template <class Paint>
engine::Image paint(int width, int height, Paint&& colorOf) {
    engine::Image image;
    image.width = width;
    image.height = height;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const engine::ColorA c = colorOf(x, y);
            image.pixels.insert(image.pixels.end(), {c.r, c.g, c.b, c.a});
        }
    return image;
}
inline engine::Image paint(int width, int height, engine::ColorA color) {
    return paint(width, height, [color](int, int) { return color; });
}

}  // namespace support

namespace engine {
inline void PrintTo(const ColorA& c, std::ostream* out) {
    *out << "(" << int(c.r) << ", " << int(c.g) << ", " << int(c.b) << ", " << int(c.a) << ")";
}
}  // namespace engine
