// Pictures in the bands that the game leaves free on screens of another shape than its own: beside it, or
// above and below it. The application names the pictures and registers the border at its start.
#pragma once

#include <array>
#include <string>

#include "engine/draw/texture.h"
#include "engine/scene/director.h"

namespace tamselBase {

// Draws over the whole surface, once a frame, after the scene. GL thread only.
class QVDraw : public engine::AfterSceneDrawHook {
public:
    // The director has one such place: the last one registered draws.
    virtual void registerDraw();
    virtual void unregisterDraw();
    void draw() override {}
};

class QVBorder : public QVDraw {
public:
    static QVBorder* shared();

    // New names count after `reloadTextures`.
    std::string topImage, bottomImage, leftImage, rightImage;

    void draw() override;
    // The next frame loads the pictures again.
    virtual void reloadTextures();

private:
    void load(bool sides);

    bool ready_ = false, sides_ = false;
    // Top and bottom, or left and right; null for a picture that can't be read: its band stays empty.
    std::array<engine::Ref<engine::Texture>, 2> pictures_;
};

}  // namespace tamselBase
