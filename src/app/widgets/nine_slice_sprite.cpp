#include "app/widgets/nine_slice_sprite.h"

#include "engine/nodes/sprite_frame.h"

using namespace engine;

NineSliceSprite* NineSliceSprite::createWithFile(const std::string& picture, float percentX, float percentY) {
    return createWith<NineSliceSprite>(
        [&](NineSliceSprite& sprite) { return sprite.initWithFile(picture, percentX, percentY); });
}

NineSliceSprite* NineSliceSprite::createWithSpriteFrameName(const std::string& name, float percentX,
                                                            float percentY) {
    return createWith<NineSliceSprite>(
        [&](NineSliceSprite& sprite) { return sprite.initWithSpriteFrameName(name, percentX, percentY); });
}

bool NineSliceSprite::initWithFile(const std::string& picture, float percentX, float percentY) {
    Texture* const texture = TextureCache::shared().addImage(picture);
    return texture && initWithBorders(texture, {{}, texture->getContentSize()}, percentX, percentY);
}

bool NineSliceSprite::initWithSpriteFrameName(const std::string& name, float percentX, float percentY) {
    const SpriteFrame* const frame = SpriteFrameCache::shared().spriteFrameByName(name);
    return frame && initWithBorders(frame->getTexture(), frame->getRect(), percentX, percentY);
}

bool NineSliceSprite::initWithBorders(Texture* texture, const Rect& rect, float percentX, float percentY) {
    const auto [width, height] = rect.size;
    const Point border{width * percentX / 100, height * percentY / 100};
    return initWithTexture(texture, rect, {border, {width - 2 * border.x, height - 2 * border.y}});
}
