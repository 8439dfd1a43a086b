// The five dots under a pager of decks, one of them lit. They stand around the layer's position.
#pragma once

#include "engine/scene/layer.h"

class UnitDeckPageIndexLayer : public engine::Layer {
public:
    // On the first page.
    static UnitDeckPageIndexLayer* create();
    bool init() override;

    void setPage(int index);

private:
    engine::Node* current_ = nullptr;  // a child of the row of dots
};
