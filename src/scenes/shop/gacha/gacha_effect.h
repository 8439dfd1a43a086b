// What the effects of one draw and of ten have in common. An effect stands in the middle of the screen, takes
// every touch, and removes itself when the player has seen it all.
#pragma once

#include <cstdint>
#include <optional>

#include "app/widgets/zqss_player.h"
#include "engine/scene/action.h"
#include "engine/scene/layer.h"

class GachaEffectDelegate {
public:
    virtual ~GachaEffectDelegate() = default;
    // Once.
    virtual void didGachaEffectFinish() = 0;
};

class GachaEffect : public engine::Layer, public SSPlayerDelegate {
public:
    // Not owned.
    void setGachaEffectDelegate(GachaEffectDelegate* delegate) { delegate_ = delegate; }
    GachaEffectDelegate* getGachaEffectDelegate() const { return delegate_; }

    bool init() override;
    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }

protected:
    enum Tag { kIntroTag, kChanceUpTag, kUnitViewTag, kBonusTag = 6 };
    static constexpr float kRevealTime = 0.2f;

    // Nothing for a unit that is not cached.
    static std::optional<int> rarityOf(std::uint64_t userCardId);
    // Once, from now on. Null when there is no such animation.
    ZQSSPlayer* play(const std::string& animation, const SSPlayer::Replacements& pictures, Tag tag);
    // A colour over the whole window, which goes after these steps.
    void cover(const engine::ColorA& color, std::initializer_list<engine::FiniteAction*> steps);
    void fadeEnd();

private:
    GachaEffectDelegate* delegate_ = nullptr;
};
