#include "engine/nodes/progress_bar.h"

namespace engine {
namespace {

Vertex interpolate(const Vertex& a, const Vertex& b, float t) {
    Vertex middle = a;
    middle.x = a.x + (b.x - a.x) * t;
    middle.y = a.y + (b.y - a.y) * t;
    middle.u = a.u + (b.u - a.u) * t;
    middle.v = a.v + (b.v - a.v) * t;
    return middle;
}

}  // namespace

ProgressBar* ProgressBar::create(Sprite* sprite) {
    return createWith<ProgressBar>([&](ProgressBar& bar) { return bar.initWithSprite(sprite); });
}

bool ProgressBar::initWithSprite(Sprite* sprite) {
    if (!sprite) return false;
    sprite_ = sprite;
    setAnchorPoint({0.5f, 0.5f});
    setContentSize(sprite->getContentSize());
    return true;
}

void ProgressBar::setPercentage(float percentage) {
    percentage_ = std::clamp(percentage, 0.0f, 100.0f);
}

void ProgressBar::draw() {
    const float shown = percentage_ / 100;
    if (!sprite_ || shown <= 0) return;
    Quad part = sprite_->getQuad();
    part.topRight = interpolate(part.topLeft, part.topRight, shown);
    part.bottomRight = interpolate(part.bottomLeft, part.bottomRight, shown);
    Renderer::shared().draw(part, sprite_->getTexture(), sprite_->getBlendFunction(),
                            sprite_->getShaderProgram());
}

ProgressFromTo* ProgressFromTo::create(float seconds, float from, float to) {
    return createWith<ProgressFromTo>([&](ProgressFromTo& action) {
        action.from_ = from;
        action.to_ = to;
        return action.initWithDuration(seconds);
    });
}

Action* ProgressFromTo::copy() const {
    return create(getDuration(), from_, to_);
}

void ProgressFromTo::update(float t) {
    if (auto* bar = dynamic_cast<ProgressBar*>(getTarget())) bar->setPercentage(from_ + (to_ - from_) * t);
}

}  // namespace engine
