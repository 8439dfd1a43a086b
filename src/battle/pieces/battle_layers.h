// Layers that pass their opacity on to all descendants, so that the content fades with the layer.
#pragma once

#include "engine/scene/layer.h"

class BattleCommonLayer : public engine::ColorLayer {
public:
    static BattleCommonLayer* create();
    unsigned char getOpacity() override { return opacity_; }
    // Sets the opacity of all descendants. The layer's own colour stays transparent.
    void setOpacity(unsigned char opacity) override;

private:
    unsigned char opacity_ = 255;
};

// The field layer, which contains the pieces.
class BattleMainLayer : public BattleCommonLayer {
public:
    static BattleMainLayer* create();
};
