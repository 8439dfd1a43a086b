// The ribbon on a stage's row while an event runs: the event's words in its colour, and a countdown.
#pragma once

#include <functional>

#include "client/quests/quest_event_data.h"
#include "engine/nodes/sprite.h"

class QuestEventRibbon : public engine::Sprite {
public:
    // Null without the picture.
    static QuestEventRibbon* create(const NormalStageEvent& event);
    static QuestEventRibbon* create(const SpecialStageEvent& event);

private:
    static QuestEventRibbon* create(const StageEventCommon& event, float countdownSize,
                                    std::function<std::string()> timeLeft);
};
