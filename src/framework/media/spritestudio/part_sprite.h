// The sprite that shows one part of an animation. Besides a sprite's usual drawing it can blend the colours
// of its corners into its picture.
#pragma once

#include "engine/nodes/sprite.h"
#include "framework/media/spritestudio/animation_data.h"

class SSSprite : public engine::Sprite {
public:
    static SSSprite* create();
    bool init() override;

    // Null, with a location of 0, for types outside 0 to 3.
    static engine::Program* getCustomShaderProgram(int type, unsigned* location);
    // Blends with that type from now on, or draws as usual when there is no program for it.
    void setColorBlendFunc(int type);
    // The same without remembering the type; `custom` false draws as usual.
    void changeShaderProgram(bool custom, int type);
    bool isCustomShaderProgramEnabled() const { return custom_; }
    // The corners, to be edited after all setters.
    engine::Quad& getAttributeRef() { return getQuad(); }

    void setOpacity(unsigned char opacity) override;
    // Look of the record: all but the blending, the parent and whether it can be seen.
    void show(const spritestudio::PartRecord& record, engine::Texture* texture, unsigned char opacity);

    void draw() override;

private:
    void useBlendProgram(int type);
    void showCorners(const spritestudio::PartRecord& record);

    unsigned alphaLocation_ = 0;
    engine::Ref<engine::Program> defaultProgram_;
    bool custom_ = false;
    bool cornersMoved_ = false;  // corners were moved by hand
    float alpha_ = 1;
    int colorBlend_ = 0;
};
