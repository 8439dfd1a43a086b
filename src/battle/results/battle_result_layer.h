// Shows the pages of a won battle's result one after another: units, score, bonuses, the player, new friends.
// Then it darkens the screen and lets the scene leave the battle. A page that can't be made is passed over.
#pragma once

#include <string>

#include "battle/rules/battle_clear_result_data.h"
#include "engine/scene/layer.h"

class BattleScreen;
namespace BattleResultParts {
class DropChain;
}

class BattleResultLayer : public engine::Layer {
public:
    enum class PlayMode { Single, Host, Guest };

    // With its first page. Null without result data.
    static BattleResultLayer* create(BattleScreen* scene, PlayMode mode = PlayMode::Single);

    PlayMode getPlayMode() const { return mPlayMode; }
    bool isMultiPlay() const { return mPlayMode != PlayMode::Single; }

    // The page that shows is done. False when it stays: a change is under way, or the first clear is
    // celebrated over it.
    bool nextLayer();
    // Ends the sequence, once.
    void clearResultFinish();
    // True after the sequence has ended, until the next scene replaces the battle.
    bool isFinished() const { return mIsFinished; }
    // A page's new units are presented over the quest's title and the grade, which lie over the page.
    void attachPresentationsOf(BattleResultParts::DropChain& rewards);

private:
    // Makes a page, or null, and names the step after it.
    using Step = engine::Layer* (BattleResultLayer::*)();

    engine::Layer* createUnitResultLayer();
    engine::Layer* createScoreLayer();
    engine::Layer* createSpecialBonusLayer();
    engine::Layer* createUserResultLayer();
    engine::Layer* createFriendRequestLayer();
    engine::Layer* createNextPage();

    void addBackdrop();
    void addQuestTitle();
    void addGradeBadge();
    void createFirstClearBonusPopup();

    void fadeToPage();
    void changeLayer();
    void prevLayerOut();
    void fadeEnd();
    void slideInPage();
    void currentLayerStop() { mIsBusy = false; }

    BattleScreen* mScene = nullptr;  // which holds this layer
    PlayMode mPlayMode = PlayMode::Single;
    BattleClearResultData mResult;
    std::string mQuestTitle;

    Step mNextStep = &BattleResultLayer::createUnitResultLayer;  // null after the last page
    engine::Ref<engine::Layer> mCurrentPage, mPreviousPage;
    int mPageZ = 0;
    bool mIsBusy = false, mIsFinished = false;
    bool mIsFirstClearPending = false;
};
