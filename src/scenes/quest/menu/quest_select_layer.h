// The content of the quest menu: its pages between landscape and Vudaz, and the banners. It writes each
// answer into the quest choice and turns the page; once the choice is complete it takes nothing more, and
// tells its scene.
#pragma once

#include "app/guide/zq_quest_tutorial_layer.h"
#include "client/quests/quest_choose_data.h"
#include "scenes/quest/menu/quest_menu_pages.h"
#include "scenes/quest/menu/quest_select_scenery.h"

class QuestSelectBanner;

class QuestSelectLayer : public engine::Layer,
                         QuestPlayTypeSelectCallback,
                         QuestInvitationSelectCallback,
                         QuestTypeSelectLayerCallback {
public:
    class Owner : public QuestSelectVudaz::ScaleOutCallback {
    public:
        virtual void updateSceneFromQuestSelectLayer() = 0;
        virtual void bannerTouched(std::uint64_t stageId) = 0;
    };

    // Its first page slides in.
    static QuestSelectLayer* create(Owner& owner);

    void showBanner();
    bool hasBanner() const { return banner_ != nullptr; }
    void updateInviteNotice() { playTypePage_->updateInviteNotice(); }
    // The guide points at single play, then at the normal quests. Null is no guide.
    void setTutorialLayer(ZQQuestTutorialLayer* guide);

    // One page back. False on the first page, when the menu is at rest: then the key is the scene's.
    bool backSelectLayer();
    // A guest's choice has come to nothing: he may choose again.
    void reopen() { choiceIsMade_ = false; }

    // ---- Leaving; the owner hears of the end.
    // When the page has gone already.
    void scaleOutVudaz() { leaveWithAnimation(QuestSelectScenery::kScaleOut); }
    void pageOut();

private:
    void pressedSinglePlay() override;
    void pressedMultiHostPlay() override;
    void pressedMultiGuestPlay() override;
    void pressedGPSInvite() override;
    void pressedLINEInvite() override;
    void pressedNormalQuest() override;
    void pressedSpecialQuest() override;
    void pressedTicketQuest() override;
    void chooseInvitation(InviteType type);
    void chooseQuestType(QuestType type);
    void moveToStageScene() { owner_->updateSceneFromQuestSelectLayer(); }

    void build();
    bool isPlayingAnimation() const { return runningAnimations_ > 0; }
    bool isAtRest() const { return !isPlayingAnimation() && !choiceIsMade_; }
    // A button fires a moment after its tap, perhaps when its page has gone.
    bool acceptsInputFrom(const QuestMenuPage* page) const { return isAtRest() && page == page_; }
    void playTypeIn();
    void invitationTypeIn();
    void questTypeIn();
    void turnTo(QuestMenuPage* page, float delay);
    // Counts a page's animation, and gives the last step for it, which counts it off.
    engine::FiniteAction* startAnimationEvent();
    void endAnimationEvent() { --runningAnimations_; }
    void moveScenery(QuestSelectScenery::PLAY_STATE state,
                     QuestSelectVudaz::ScaleOutCallback* done = nullptr);
    void leaveWithAnimation(QuestSelectScenery::PLAY_STATE state);

    Owner* owner_ = nullptr;
    int runningAnimations_ = 0;
    bool choiceIsMade_ = false;
    engine::Ref<ZQQuestTutorialLayer> guide_;

    // Children. The later pages are made when they are first shown.
    QuestSelectBG* background_ = nullptr;
    QuestSelectVudaz* vudaz_ = nullptr;
    QuestSelectBanner* banner_ = nullptr;
    QuestPlayTypeSelectLayer* playTypePage_ = nullptr;
    QuestInvitationSelectLayer* invitationPage_ = nullptr;
    QuestTypeSelectLayer* questTypePage_ = nullptr;
    QuestMenuPage* page_ = nullptr;  // the one that shows
};
