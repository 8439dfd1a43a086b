// Many particle systems with one picture: they write their quads into the batch, which draws them all, each
// where it stands among the others. Its children are particle systems only.
#pragma once

#include "engine/nodes/particle_system.h"

namespace engine {

class ParticleBatch : public Node, public Blended {
public:
    static ParticleBatch* create(const std::string& picture);
    static ParticleBatch* create(Texture* texture);
    ~ParticleBatch() override;
    bool initWithTexture(Texture* texture);

    Texture* getTexture() const { return texture_.get(); }
    BlendFunction getBlendFunction() override { return blend_; }
    void setBlendFunction(BlendFunction blend) override { blend_ = blend; }

    using Node::addChild;
    // Anything but a particle system is left out.
    void addChild(Node* child, int z, int tag) override;
    void removeChild(Node* child, bool cleanUp = true) override;
    void removeAllChildren(bool cleanUp = true) override;

    Quad& quadAt(std::size_t index) { return quads_[index]; }
    // The particle there is dead.
    void disableParticle(std::size_t index) { quads_[index] = {}; }
    void visit() override;

private:
    Ref<Texture> texture_;
    BlendFunction blend_ = kBlendPremultiplied;
    std::vector<Quad> quads_;  // one run for each system
};

}  // namespace engine
