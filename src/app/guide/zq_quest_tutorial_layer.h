// The guide's overlay on the first way from home into a battle. Each screen of that way shows its step and
// tells which control the player is to press.
#pragma once

#include "engine/scene/layer.h"

class ZQQuestTutorialLayer : public engine::Layer {
public:
    enum Step { kHome, kPlayType, kQuestType, kStages, kQuests, kSupporters, kSupporterConfirmation, kDeck };

    // Stores the step, and adds the overlay to the scene. Null unless the quest tutorial runs.
    static ZQQuestTutorialLayer* showStep(engine::Node* scene, Step step);
    // A further step on the same screen; it is not stored.
    void goOnWith(Step step);

    // In the world.
    void setFocusTouchRect(const engine::Rect& rect) { focus_ = rect; }
    // Takes the spotlight away.
    void invisibleTouchFocus();

private:
    engine::Rect focus_;
};
