#include "battle/engine/battle_deck_scene.h"

#include "app/loading/loading_animation_layer.h"
#include "app/requests/tell_player.h"
#include "app/widgets/screen.h"
#include "battle/engine/battle_setup.h"
#include "battle/engine/multi/session_errors.h"
#include "battle/rules/battle_common_data.h"
#include "battle/rules/battle_random.h"
#include "battle/rules/battle_result_data.h"
#include "battle/rules/battle_resume_database.h"
#include "battle/rules/battle_session.h"
#include "client/resources/battle_resource_controller.h"
#include "multiplayer/sync/battle_sync_data.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

BattleDeckScene::~BattleDeckScene() {
    if (BattleSyncData::spInstance) BattleSyncData::spInstance->unbind(this);
    if (mTextureLoad && !mTexturesLoaded) mTextureLoad->finalize();
}

void BattleDeckScene::initScene() {
    sdkbox::PluginGoogleAnalytics::logScreen("BattleDeckScene");
    // What a battle has left that a redirect broke off. A guest has no quest start to do it, and never
    // resumes.
    if (BattleSyncData::spInstance) BattleSyncData::spInstance->mStop(false);
    if (Battle::isRoomsGuest()) BattleResumeDatabase::getInstance()->forgetBattle();

    mIsNewBattle = Battle::openBattle();
    const bool isResumed =
        BattleResumeDatabase::getInstance()->takeStartDataOnlyMark() || Battle::startData().mIsResuming;
    if (BattleCommonData::isMultiPlay() && mIsNewBattle && !isResumed) return joinRoom();
    // By then the scene before is gone; if that was a battle, with its pieces.
    runAction(screen::call([this] { redirectBattleScene(); }));
}

// ---- A room's members

void BattleDeckScene::joinRoom() {
    const bool isHost = !Battle::isRoomsGuest();
    Battle::startData().resetFrequencyRatio();
    showLoadingAnimation();
    mJoinStep = isHost ? JoinStep::WaitingForGuests : JoinStep::Joining;
    BattleSyncData::mStart(&mSyncData, this, isHost);
    if (mSyncData) mSyncData->startActionWait();
    schedule(&BattleDeckScene::updateScene);
}

void BattleDeckScene::updateScene(float) {
    if (mSyncData) mSyncData->mProcessRecieveQueue();
    // A host begins without those who do not come.
    const bool waitedInVain = !mSyncData || mSyncData->mIsLostConnectionActionMember();
    if (waitedInVain && mJoinStep == JoinStep::WaitingForGuests) mJoinStep = JoinStep::Load;
    if (waitedInVain && mJoinStep == JoinStep::Joining) mJoinStep = JoinStep::Left;

    switch (mJoinStep) {
        case JoinStep::Joining:
            return announceGuest();
        case JoinStep::Load:
            endJoining();
            return redirectBattleScene();
        case JoinStep::Left:
            return mFinalizeSceneToMyPageWithDialog(Battle::lostConnectionMessage());
        case JoinStep::NetworkError:
            return mFinalizeSceneToMyPageWithDialog(Battle::fatalErrorMessage(*mSyncData));
        default:
            return;
    }
}

void BattleDeckScene::announceGuest() {
    const bool isFirst = !std::exchange(mJoinedSent, true);
    if (isFirst || mSyncData->mIsAllowPublish(bcd::kOrdinary, bcd::DataType::UNDEFINED))
        mSyncData->mSendJoined(isFirst);
}

void BattleDeckScene::endJoining() {
    mJoinStep = JoinStep::None;
    unschedule(&BattleDeckScene::updateScene);
    if (mSyncData) mSyncData->unbind(this);
}

std::string BattleDeckScene::getStartJson() const {
    return Battle::startData().mStartJsonText;
}

bool BattleDeckScene::takeStartJson(const std::string& text) {
    if (!Battle::startData().setStartJson(text)) return false;
    Battle::setRandomSeed(BattleResultData::sInstance->mGetChallengeId());
    return true;
}

void BattleDeckScene::mFinalizeSceneToMyPageWithDialog(const std::string& message) {
    endJoining();
    tellPlayer(this, message, [this] { mFinalizeSceneToMyPage(); });
}

void BattleDeckScene::mFinalizeSceneToMyPage() {
    if (!BattleResultData::sDeleteInstance()) return;
    BattleResumeDatabase::getInstance()->mClearData();
    if (mSyncData) mSyncData->mStop(true);
    replaceScene<MyPageScene>();
}

// ---- Loading

void BattleDeckScene::redirectBattleScene() {
    Battle::resetPieces(mIsNewBattle);
    schedule(&BattleDeckScene::loadCheckUpdate);
    startTextureAsyncLoad();
}

void BattleDeckScene::showLoadingAnimation() {
    constexpr int kAnimationTag = 1;
    if (getChildByTag(kAnimationTag)) return;
    screen::add(this, LoadingAnimationLayer::create(), {.tag = kAnimationTag})
        ->setViewMode(LoadingAnimationLayer::kCentred);
}

void BattleDeckScene::startTextureAsyncLoad() {
    showLoadingAnimation();
    mTextureLoad = tamselApp::util::QXScheduler::start(
        new SSPlayerTextureAsyncLoadWorker(Battle::preloadedAnimations(), this), nullptr);
}

void BattleDeckScene::loadCheckUpdate(float) {
    // Home has begun this as a rule, but a saved battle is offered before it.
    BattleResourceController* const effects = BattleResourceController::getInstance();
    effects->startBattleResourceLoad();
    if (!mTexturesLoaded || !effects->isLoadedBattleResource()) return;
    unschedule(&BattleDeckScene::loadCheckUpdate);
    gotoBattleScene();
}

void BattleDeckScene::gotoBattleScene() {
    replaceScene<BattleScene>();
}

SCENE_DOOR(BattleDeckScene)
