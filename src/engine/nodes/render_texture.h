// A texture to draw nodes into, and the node that shows it. Drawing happens at the call: one sprite can be turned, tinted
// and drawn many times in one pass, and a whole scene that no longer runs can be caught as a picture.
#pragma once

#include <optional>

#include "engine/nodes/sprite.h"

namespace engine {

class RenderTexture : public Node {
public:
    // Points, cut to whole numbers. Null when there is no memory for it.
    static RenderTexture* create(int width, int height);
    ~RenderTexture() override;
    bool initWithSize(int width, int height);

    void begin();
    void beginWithClear(const ColorF& color);
    void end();

    // Shows the drawing upright around the node's position.
    Sprite* getSprite() const { return sprite_.get(); }
    Texture* getTexture() const { return texture_.get(); }
    // Rows from the top. Nothing without a GL context.
    std::optional<Image> newImage();
    void visit() override;

private:
    GLuint frameBuffer_ = 0;
    Size area_;
    Ref<Texture> texture_;
    Ref<Sprite> sprite_;
};

// The last frame as a picture, the bands beside the game included.
std::optional<Image> captureFrame();

}  // namespace engine
