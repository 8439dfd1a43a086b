// The popup that shows a tapped supporter's unit with its numbers and skills, and asks whether to take it
// along. Who opens it locks the screen.
#pragma once

#include <functional>

#include "client/quests/supporter_info.h"
#include "engine/ui/menu.h"

class ZQQuestTutorialLayer;

class SingleSupporterSelectConfirmLayer : public engine::ColorLayer {
public:
    // Called once, just before the popup removes itself.
    using Answer = std::function<void(bool confirmed)>;

    static SingleSupporterSelectConfirmLayer* create(Answer answer);
    // When it has its parent.
    void show(const SupporterInfo& supporter);

    // Of all that it holds; it has no colour itself.
    unsigned char getOpacity() override { return opacity_; }
    void setOpacity(unsigned char opacity) override;

private:
    void mShowBaseLayer();
    void mShowDetailLayer(engine::Node* frame) const;
    void mShowSkillLayer(engine::Node* frame) const;
    void mShowButtons(engine::Node* frame);
    void endDetailPopupAnimation();

    void createUnitInfoLayer(engine::Object*);
    bool hasUnitInfoLayer() const;
    void mSelectButtonCallback(engine::Object*);
    void closeButtonCallback(engine::Object*);
    void keyBackClicked() override;
    void leave(bool confirmed);

    SupporterInfo supporter_;
    Answer answer_;
    bool answered_ = false;  // a button that was pressed meanwhile may still fire
    unsigned char opacity_ = 0;
    engine::Node* selectButton_ = nullptr;   // a descendant
    ZQQuestTutorialLayer* guide_ = nullptr;  // the scene's child; null outside of the quest tutorial
};
