// A stretchable picture whose fixed borders are given in percent of its width and height.
// Offered by the library; this game does not call it.
#pragma once

#include <string>

#include "engine/nodes/nine_part_sprite.h"

class NineSliceSprite : public engine::NinePartSprite {
public:
    // Null when there is no such picture or frame.
    static NineSliceSprite* createWithFile(const std::string& picture, float percentX, float percentY);
    static NineSliceSprite* createWithFile(const std::string& picture, float percent) {
        return createWithFile(picture, percent, percent);
    }
    static NineSliceSprite* createWithSpriteFrameName(const std::string& name, float percentX,
                                                      float percentY);
    static NineSliceSprite* createWithSpriteFrameName(const std::string& name, float percent) {
        return createWithSpriteFrameName(name, percent, percent);
    }
    bool initWithFile(const std::string& picture, float percentX, float percentY);
    bool initWithSpriteFrameName(const std::string& name, float percentX, float percentY);

private:
    bool initWithBorders(engine::Texture* texture, const engine::Rect& rect, float percentX, float percentY);
};
