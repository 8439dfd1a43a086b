// What the battle asks the server, and what it does with the answers.
#include "battle/engine/battle_scene.h"
#include "framework/core/platform/not_built_yet.h"

void BattleScene::mFinishQuest() {
    NOT_BUILT_YET("reporting the quest's result");
    if (mWin)
        mFinishResult();
    else
        mCreateBattleResult();
}

void BattleScene::mStartConnectionContinueConfirm() {
    NOT_BUILT_YET("paying for a continue");
    mRebornMyCharacters();
}

void BattleScene::noteDroppedQuestTicket() {
    NOT_BUILT_YET("the notice of a dropped quest ticket");
}

void BattleScene::mRequestUserActiveSkills() {
    NOT_BUILT_YET("fetching the skills after a victory");
    mFinalizeSceneDefault();
}

void BattleScene::mRequestDashboard() {
    NOT_BUILT_YET("choosing the scene after a battle");
    changeSceneToMyPage();
}

void BattleScene::mSendFellowRequest(const std::string&) {
    NOT_BUILT_YET("the friend request after a battle");
}
