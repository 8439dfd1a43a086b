#include "framework/media/spritestudio/part_sprite.h"

#include "framework/media/spritestudio/blend_shaders.h"

using namespace spritestudio;

SSSprite* SSSprite::create() {
    return engine::createWith<SSSprite>([](SSSprite& sprite) { return sprite.init(); });
}

bool SSSprite::init() {
    if (!Sprite::init()) return false;
    defaultProgram_ = getShaderProgram();
    return true;
}

engine::Program* SSSprite::getCustomShaderProgram(int type, unsigned* location) {
    return ShaderCache::instance()->getShaderProgram(type, location);
}

void SSSprite::useBlendProgram(int type) {
    engine::Program* program = getCustomShaderProgram(type, &alphaLocation_);
    setShaderProgram(program ? program : defaultProgram_.get());
    custom_ = program != nullptr;
}

void SSSprite::setColorBlendFunc(int type) {
    if (!custom_ || colorBlend_ != type) useBlendProgram(type);
    colorBlend_ = type;
}

void SSSprite::changeShaderProgram(bool custom, int type) {
    if (custom == custom_ && type == colorBlend_) return;
    if (custom) return useBlendProgram(type);
    setShaderProgram(defaultProgram_.get());
    custom_ = false;
}

void SSSprite::setOpacity(unsigned char opacity) {
    Sprite::setOpacity(opacity);
    alpha_ = static_cast<float>(opacity) / 255;
}

void SSSprite::show(const PartRecord& record, engine::Texture* texture, unsigned char opacity) {
    const float s = engine::getContentScaleFactor();
    const float width = float(record.width) / s, height = float(record.height) / s;
    // Each of these setters recalculates the corners, so skip the setters whose value hasn't changed.
    if (getTexture() != texture) setTexture(texture);
    const engine::Rect rect(float(record.sourceX) / s, float(record.sourceY) / s, width, height);
    if (cornersMoved_ || !(getTextureRect() == rect)) setTextureRect(rect);
    const bool flipX = record.flags & kFlipX, flipY = record.flags & kFlipY;
    if (isFlipX() != flipX) setFlipX(flipX);
    if (isFlipY() != flipY) setFlipY(flipY);
    if (getOpacity() != opacity) setOpacity(opacity);
    setAnchorPoint({record.flags & kOriginX ? float(record.originX) / s / width : 0.5f,
                    record.flags & kOriginY ? float(record.originY) / s / height : 0.5f});
    setRotation(-record.rotation);
    setScaleX(record.scaleX);
    setScaleY(record.scaleY);
    setPosition({float(record.x) / s, -float(record.y) / s});
    showCorners(record);
}

void SSSprite::showCorners(const PartRecord& record) {
    engine::Quad& quad = getAttributeRef();
    engine::Vertex* const corners[] = {&quad.topLeft, &quad.topRight, &quad.bottomLeft, &quad.bottomRight};
    cornersMoved_ = record.flags & kAnyOffset;
    if (cornersMoved_) {
        for (std::size_t i = 0; i < 4; ++i) {
            corners[i]->x += record.offsets[i].x;
            corners[i]->y -= record.offsets[i].y;
        }
    }
    if (record.flags & kAnyColor) {
        setColorBlendFunc(record.colorBlend);
        for (std::size_t i = 0; i < 4; ++i) corners[i]->color = record.colors[i];
        return;
    }
    changeShaderProgram(false, colorBlend_);
    const std::uint8_t opacity = getOpacity();
    const bool premultiplied = getTexture() && getTexture()->hasPremultipliedAlpha();
    const engine::ColorA white = engine::vertexColor(engine::kWhite, opacity, premultiplied);
    for (engine::Vertex* corner : corners) corner->color = white;
}

void SSSprite::draw() {
    if (custom_) getShaderProgram()->setUniform(static_cast<GLint>(alphaLocation_), alpha_);
    Sprite::draw();
}
