#include "engine/nodes/sprite.h"

#include "engine/nodes/sprite_frame.h"

namespace engine {

Sprite* Sprite::create(const std::string& picture) {
    return createWith<Sprite>([&](Sprite& sprite) { return sprite.initWithFile(picture); });
}

Sprite* Sprite::create(const std::string& picture, const Rect& rect) {
    return create(TextureCache::shared().addImage(picture), rect);
}

Sprite* Sprite::create(Texture* texture) {
    return texture ? create(texture, Rect({}, texture->getContentSize())) : nullptr;
}

Sprite* Sprite::create(Texture* texture, const Rect& rect) {
    if (!texture) return nullptr;
    return createWith<Sprite>([&](Sprite& sprite) { return sprite.initWithTexture(texture, rect); });
}

Sprite* Sprite::create(SpriteFrame* frame) {
    return createWith<Sprite>([&](Sprite& sprite) { return sprite.initWithSpriteFrame(frame); });
}

Sprite* Sprite::create() {
    return createWith<Sprite>([](Sprite& sprite) { return sprite.init(); });
}

Sprite::Sprite() {
    setAnchorPoint({0.5f, 0.5f});
    recolorQuad();
}

Sprite::~Sprite() = default;

bool Sprite::init() {
    return initWithTexture(nullptr, {});
}

bool Sprite::initWithFile(const std::string& picture) {
    Texture* texture = TextureCache::shared().addImage(picture);
    return texture && initWithTexture(texture);
}

bool Sprite::initWithTexture(Texture* texture, const Rect& rect) {
    setTexture(texture);
    setTextureRect(rect);
    return true;
}

bool Sprite::initWithTexture(Texture* texture) {
    return initWithTexture(texture, texture ? Rect({}, texture->getContentSize()) : Rect());
}

bool Sprite::initWithSpriteFrame(SpriteFrame* frame) {
    return frame && initWithTexture(frame->getTexture(), frame->getRect());
}

void Sprite::setTexture(Texture* texture) {
    const bool had = texture_ && texture_->hasPremultipliedAlpha();
    const bool has = texture && texture->hasPremultipliedAlpha();
    // Adapt the default blending to the new texture, but keep a blend function that was set by a caller.
    if (had != has) {
        if (blend_ == (had ? kBlendPremultiplied : BlendFunction()))
            setBlendFunction(has ? kBlendPremultiplied : BlendFunction());
        if (opacityModifiesColor_ == had) opacityModifiesColor_ = has;
    }
    texture_ = texture;
    rebuildQuad();
    recolorQuad();
}

void Sprite::setTextureRect(const Rect& rect) {
    rect_ = rect;
    setContentSize(rect.size);
    rebuildQuad();
}

void Sprite::setSpriteFrame(SpriteFrame* frame) {
    if (!frame) return;
    if (frame->getTexture() != texture_.get()) setTexture(frame->getTexture());
    setTextureRect(frame->getRect());
}

void Sprite::setFlipX(bool flip) {
    flipX_ = flip;
    rebuildQuad();
}

void Sprite::setFlipY(bool flip) {
    flipY_ = flip;
    rebuildQuad();
}

void Sprite::setOpacity(unsigned char opacity) {
    opacity_ = opacity;
    recolorQuad();
}

void Sprite::setColor(const Color& color) {
    color_ = color;
    recolorQuad();
}

void Sprite::setOpacityModifyRGB(bool modify) {
    opacityModifiesColor_ = modify;
    recolorQuad();
}

void Sprite::setShaderProgram(Program* program) {
    program_ = program;
}

void Sprite::rebuildQuad() {
    const auto place = [this](Vertex& corner, float x, float y) {
        corner.x = x * rect_.size.width;
        corner.y = y * rect_.size.height;
        corner.z = 0;
        if (!texture_ || texture_->getPixelsWide() == 0 || texture_->getPixelsHigh() == 0) return;
        const Size whole = texture_->getContentSize();
        const float right = flipX_ ? 1 - x : x, down = flipY_ ? y : 1 - y;
        corner.u = (rect_.origin.x + right * rect_.size.width) / whole.width;
        corner.v = (rect_.origin.y + down * rect_.size.height) / whole.height;
    };
    place(quad_.topLeft, 0, 1);
    place(quad_.bottomLeft, 0, 0);
    place(quad_.topRight, 1, 1);
    place(quad_.bottomRight, 1, 0);
}

void Sprite::recolorQuad() {
    const ColorA color = vertexColor(color_, opacity_, opacityModifiesColor_);
    quad_.topLeft.color = quad_.bottomLeft.color = quad_.topRight.color = quad_.bottomRight.color = color;
}

void Sprite::draw() {
    if (rect_.size.width == 0 || rect_.size.height == 0) return;
    Renderer::shared().draw(quad_, texture_.get(), blend_, program_.get());
}

}  // namespace engine
