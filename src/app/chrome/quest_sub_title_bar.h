// The plate with the quest's title, shown near the top of the deck selection, the rooms and the battle
// results.
#pragma once

#include <string>

#include "engine/scene/layer.h"

class QuestSubTitleBar : public engine::Layer {
public:
    static QuestSubTitleBar* create();
    static float getViewPositionY();

    // Shows the text on a plate that slides in from the left. Long text is squeezed horizontally to fit.
    void showSubTitle(const std::string& text, bool decorated);
};
