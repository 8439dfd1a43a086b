// A node whose sprites all draw with its texture and blending. They are placed like ordinary children, nested
// ones too, and drawn in order. It takes any number of them, whatever capacity it is given.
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
