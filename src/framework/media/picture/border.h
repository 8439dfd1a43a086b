// Pictures that fill the empty bands around the game if its aspect ratio differs from that of the screen. The
// application sets their names and registers the border at start-up.
#pragma once

#include <array>
#include <string>

#include "engine/draw/texture.h"
#include "engine/scene/director.h"

namespace tamselBase {

// Base class for drawing over the entire surface, once per frame, after the scene. Use this on the GL thread
// only.
class QVDraw : public engine::AfterSceneDrawHook {
public:
    // Registers this object in place of any other one, because the director calls only one.
    virtual void registerDraw();
    virtual void unregisterDraw();
    void draw() override {}
};

class QVBorder : public QVDraw {
public:
    static QVBorder* shared();

    // Names of the pictures. Call `reloadTextures` after changing them.
    std::string topImage, bottomImage, leftImage, rightImage;

    void draw() override;
    // Reloads the pictures in the next frame.
    virtual void reloadTextures();

private:
    void load(bool sides);

    bool ready_ = false, sides_ = false;
    // The top and bottom pictures, or the left and right ones. Null if a picture can't be loaded.
    std::array<engine::Ref<engine::Texture>, 2> pictures_;
};

}  // namespace tamselBase
