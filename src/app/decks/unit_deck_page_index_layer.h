// The page indicator of a deck pager: five dots, with the current page's dot highlighted. The row is centred
// on the layer's position.
#pragma once

#include "engine/scene/layer.h"

class UnitDeckPageIndexLayer : public engine::Layer {
public:
    // Creates the dots, with the first one highlighted.
    static UnitDeckPageIndexLayer* create();
    bool init() override;

    void setPage(int index);

private:
    engine::Node* current_ = nullptr;  // the highlighted dot, which marks the current page
};
