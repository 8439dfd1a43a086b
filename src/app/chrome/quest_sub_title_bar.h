// The plate with a quest's title near the top of the deck choice, a room and a battle's result.
#pragma once

#include <string>

#include "engine/scene/layer.h"

class QuestSubTitleBar : public engine::Layer {
public:
    static QuestSubTitleBar* create();
    static float getViewPositionY();

    // Slides in from the left. A long text is squeezed.
    void showSubTitle(const std::string& text, bool decorated);
};
