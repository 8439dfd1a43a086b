// Particles with three colours: from the first to the middle one in the first half of their life, on to the
// last one in the second. The gift box twinkles with them, and the battle shows skill points won and lost.
#pragma once

#include "engine/nodes/particle_system.h"

namespace tamselBase {

// What such a particle has beyond the engine's.
struct tQVParticle {
    engine::ColorF middleColor, secondDeltaColor;  // the change is for each second
    float halfLife = 0;  // seconds left when the middle colour is due; 0 once it was
};

class QVParticleSystem : public engine::ParticleSystem {
public:
    // Null when the property list or its picture can't be read.
    static QVParticleSystem* create(const char* plistFile);
    bool initWithDictionary(engine::Dictionary* dictionary, const std::string& folder = "") override;
    bool initWithTotalParticles(unsigned count) override;
    // Goes on emitting after a stop.
    void startSystem() { active_ = true; }

    engine::ColorF middleColor_, middleColorVariance_;

protected:
    void initColor(engine::Particle& particle, float life) override;
    void move(engine::Particle& particle, float seconds) override;

private:
    std::vector<tQVParticle>
        secondHalfColors_;  // by the particle's place in the atlas, which it keeps for life
};

}  // namespace tamselBase
