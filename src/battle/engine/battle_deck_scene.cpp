#include "battle/engine/battle_deck_scene.h"

#include "app/loading/loading_animation_layer.h"
#include "app/widgets/screen.h"
#include "battle/engine/battle_setup.h"
#include "battle/rules/battle_common_data.h"
#include "battle/rules/battle_resume_database.h"
#include "client/resources/battle_resource_controller.h"
#include "framework/core/platform/not_built_yet.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

BattleDeckScene::~BattleDeckScene() {
    if (mTextureLoad && !mTexturesLoaded) mTextureLoad->finalize();
}

void BattleDeckScene::initScene() {
    sdkbox::PluginGoogleAnalytics::logScreen("BattleDeckScene");
    mIsNewBattle = Battle::openBattle();
    const bool isResumed =
        BattleResumeDatabase::getInstance()->takeStartDataOnlyMark() || Battle::startData().mIsResuming;
    if (BattleCommonData::isMultiPlay() && mIsNewBattle && !isResumed) return joinRoom();
    // By then the scene before is gone; if that was a battle, with its pieces.
    runAction(screen::call([this] { redirectBattleScene(); }));
}

void BattleDeckScene::joinRoom() {
    NOT_BUILT_YET("waiting for the members of a room");
    Battle::startData().resetFrequencyRatio();
    redirectBattleScene();
}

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
