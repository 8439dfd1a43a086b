#include "battle/start/zq_base_quest_start_scene.h"

#include "app/scene/shop_entrance.h"
#include "battle/rules/battle_resume_database.h"
#include "client/quests/quest_manager.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

namespace {

constexpr int kExecuteRetries = 3;

bool hasErrors(const HttpReply& reply) {
    return JSON::getValue(reply.json(), HttpReply::skpCharJsonKeyErrors) != nullptr;
}

}  // namespace

void ZQBaseQuestStartScene::startScene() {
    sdkbox::PluginGoogleAnalytics::logScreen("ZQBaseQuestStartScene");
    showGlobalHeader();
    mQuestStartState = State::Loading;
    enterSceneHook();
    if (hasResumeData())
        sendExecute(BattleResumeDatabase::getInstance()->mGetBattleStartJson());
    else
        sendStart();
}

bool ZQBaseQuestStartScene::hasResumeData() {
    return BattleResumeDatabase::getInstance()->mHasResumeData(true);
}

bool ZQBaseQuestStartScene::isNeedDeleteResumeData(int errorCode) {
    constexpr int kFinal[] = {401, 40003, 40004, 40005, 40006, 40007, 40014};
    return std::ranges::count(kFinal, errorCode) > 0;
}

// ---- The two requests

void ZQBaseQuestStartScene::sendStart() {
    std::string body;
    if (createPrepareParams(&questChoice(), body)) wrapQuestPrepareAPI(body, &questChoice());
}

void ZQBaseQuestStartScene::sendExecute(const std::string& startJson) {
    const JSON::Document start = JSON::parse(startJson);
    questChoice().challengeId = JSON::getId(start, kpKeyChallengeID);
    std::string body;
    if (createExecuteParams(&questChoice(), body)) wrapQuestExecuteAPI(body, &questChoice());
}

void ZQBaseQuestStartScene::mBaseHttpSuccessCallback(HttpConnector* connector) {
    switch (connector->identifier) {
        case kPrepare:
        case kRoomPrepare:
            return httpSuccessPrepareCallback(*connector);
        case kExecute:
        case kRoomExecute:
            return httpSuccessExecuteCallback(*connector);
    }
}

// The document is on disk before the server takes the stamina, so that no battle is paid for and lost.
void ZQBaseQuestStartScene::httpSuccessPrepareCallback(const HttpConnector& reply) {
    if (hasErrors(reply) || JSON::getId(reply.json(), kpKeyChallengeID) == 0)
        return showBadConnectionErrorDialog();
    const std::string startJson = reply.bodyText();
    BattleResumeDatabase::getInstance()->mUpdateBattleStartData(startJson);
    BattleResumeDatabase::getInstance()->save(true);
    sendExecute(startJson);
}

void ZQBaseQuestStartScene::httpSuccessExecuteCallback(const HttpConnector& reply) {
    if (hasErrors(reply))
        return mExecuteRetryCount++ < kExecuteRetries ? sendStart() : showBadConnectionErrorDialog();
    mExecuteSucceeded = true;
    if (!BattleResumeDatabase::getInstance()->isResumeStartDataOnly()) updateHeaderStamina();
    if (questChoice().questType == QuestType::Ticket)
        QuestManager::sharedData()->getTicketData()->ticketSubtractByStageID(questChoice().stageId);
}

// ---- Frame by frame

void ZQBaseQuestStartScene::mBaseUpdateCallback() {
    switch (mQuestStartState) {
        case State::Loading:
            return updateLoadingStep();
        case State::Ready:
            mQuestStartState = State::Done;
            return replaceNextScene();
        case State::AwaitingShop:
            if (std::exchange(ZQShopBridge::getInstance()->returned, false)) restartAfterShop();
            return;
        case State::Built:
        case State::Done:
            return;
    }
}

void ZQBaseQuestStartScene::updateLoadingStep() {
    if (!mRequestEnded)
        waitLoadingCallback();
    else if (!mLockTimerExpired)
        setLoadingLabel();
    else
        mQuestStartState = State::Ready;
}

void ZQBaseQuestStartScene::awaitShop() {
    ZQShopBridge::getInstance()->returned = false;  // from some earlier visit
    mQuestStartState = State::AwaitingShop;
}

// The scene's timer runs only once, so what it has told stands.
void ZQBaseQuestStartScene::restartAfterShop() {
    mQuestStartState = State::Loading;
    mExecuteSucceeded = mRequestEnded = false;
    mExecuteRetryCount = 0;
    enterSceneHook();
    sendStart();
}
