// Layers that fade as a whole: their opacity reaches everything below them.
#pragma once

#include "engine/scene/layer.h"

class BattleCommonLayer : public engine::ColorLayer {
public:
    static BattleCommonLayer* create();
    unsigned char getOpacity() override { return opacity_; }
    // The layer's own colour stays clear.
    void setOpacity(unsigned char opacity) override;

private:
    unsigned char opacity_ = 255;
};

// The field layer, on which the pieces stand.
class BattleMainLayer : public BattleCommonLayer {
public:
    static BattleMainLayer* create();
};
