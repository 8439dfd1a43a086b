// A node that draws all its sprites with the same texture and blending. `capacity` has no effect, because the
// number of sprites isn't limited.
#pragma once

#include "engine/nodes/sprite.h"

namespace engine {

class SpriteBatch : public Node, public Blended {
public:
    static SpriteBatch* create(const std::string& picture, unsigned capacity = 29);
    static SpriteBatch* create(Texture* texture, unsigned capacity = 29);
    bool initWithTexture(Texture* texture, unsigned capacity);

    Texture* getTexture() const { return texture_.get(); }
    void setTexture(Texture* texture);
    BlendFunction getBlendFunction() override { return blend_; }
    void setBlendFunction(BlendFunction blend) override { blend_ = blend; }
    void visit() override;

private:
    void drawTree(Node* node);
    Ref<Texture> texture_;
    BlendFunction blend_;
};

}  // namespace engine
