// A nine-slice sprite whose borders are given as percentages of its width and height.
//
// Part of the library, but not used by this game.
#pragma once

#include <string>

#include "engine/nodes/nine_part_sprite.h"

class NineSliceSprite : public engine::NinePartSprite {
public:
    // These functions return null if the picture or frame doesn't exist.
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
