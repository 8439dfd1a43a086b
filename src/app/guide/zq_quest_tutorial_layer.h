// The guide's overlay on the first way from home into a battle. Each screen of that way shows its step and
// tells which control the player is to press (`setFocusTouchRect`); it is lit when all is said.
#pragma once

#include "app/guide/zq_tutorial_layer.h"

class ZQQuestTutorialLayer : public ZQTutorialLayer {
public:
    enum Step { kHome, kPlayType, kQuestType, kStages, kQuests, kSupporters, kSupporterConfirmation, kDeck };
    // How far he goes along: a hint at home, up to the towers, or into the battle.
    enum Pattern { kHintOnly = 1, kToTheTowers = 2, kIntoBattle = 3 };

    // Stores the step, and adds the overlay to the scene. Null unless the quest tutorial runs.
    static ZQQuestTutorialLayer* showStep(engine::Node* scene, Step step);
    // Home's hint at the end of the first run. It stores nothing, and leaves by itself.
    static ZQQuestTutorialLayer* showHint(engine::Node* scene);
    // A further step on the same screen; it is not stored.
    void switchToStep(Step step) { setTutorialMode(kQuest, pattern_, step); }

    // Takes the spotlight away.
    void invisibleTouchFocus();

    void callbackEventChangeIndexStart(ZQTutorialMessageLayer* layer, int index) override;
    void callbackMessageCompleted(ZQTutorialMessageLayer* layer) override;

private:
    static ZQQuestTutorialLayer* show(engine::Node* scene, int pattern, Step step);
    void setTutorialMode(ZQTutorialType type, int pattern, Step step);
    void initData();

    Step step_ = kHome;
    int pattern_ = 0;
};
