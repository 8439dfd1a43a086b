#include "engine/nodes/sprite_frame.h"

#include "engine/nodes/sprite.h"

namespace engine {

SpriteFrame* SpriteFrame::create(Texture* texture, const Rect& rect) {
    return createWith<SpriteFrame>([&](SpriteFrame& frame) {
        frame.texture_ = texture;
        frame.rect_ = rect;
        return texture != nullptr;
    });
}

SpriteFrameCache& SpriteFrameCache::shared() {
    static SpriteFrameCache& cache = *new SpriteFrameCache;
    return cache;
}

SpriteFrame* SpriteFrameCache::spriteFrameByName(const std::string& name) const {
    const auto known = frames_.find(name);
    return known == frames_.end() ? nullptr : known->second.get();
}

Animation* Animation::create(float delayPerUnit) {
    return createWith<Animation>([&](Animation& animation) {
        animation.delayPerUnit_ = delayPerUnit;
        return true;
    });
}

Animate* Animate::create(Animation* animation) {
    return createWith<Animate>([&](Animate& action) {
        action.animation_ = animation;
        return animation &&
               action.initWithDuration(animation->getDelayPerUnit() * float(animation->getFrames().size()));
    });
}

Action* Animate::copy() const {
    return create(animation_.get());
}

void Animate::update(float t) {
    const auto& frames = animation_->getFrames();
    auto* sprite = dynamic_cast<Sprite*>(getTarget());
    if (!sprite || frames.empty()) return;
    // Rounding errors may make t slightly too small at the start of a frame, so add a small tolerance.
    const float place = t * float(frames.size()) + 1e-4f;
    sprite->setSpriteFrame(frames[std::min(std::size_t(std::max(place, 0.0f)), frames.size() - 1)].get());
}

}  // namespace engine
