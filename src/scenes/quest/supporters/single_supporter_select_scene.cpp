#include "scenes/quest/supporters/single_supporter_select_scene.h"

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/header_view.h"
#include "app/chrome/quest_frame.h"
#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"
#include "client/http/zq_api_manager.h"
#include "client/quests/quest_supporters_data.h"
#include "client/storage/zq_database_manager.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"
#include "scenes/quest/supporters/single_supporter_index_layer.h"

using namespace engine;

void SingleSupporterSelectScene::initScene() {
    sdkbox::PluginGoogleAnalytics::logScreen("SingleSupporterSelectScene");
    mShowFrame();
    mCreateSingleSupporterIndexLayer();
}

void SingleSupporterSelectScene::mShowFrame() {
    kQuestFrame.addTo(this);
    bar_ = kQuestFrame.addBar(this, "SupporterSelect",
                              {this, &SingleSupporterSelectScene::mReturnToQuestSelectScene});
    UIAnimation::grow(bar_);
    HeaderControler::m_view->showTitleBar(HeaderView::kHelperSelect);
}

void SingleSupporterSelectScene::mCreateSingleSupporterIndexLayer() {
    if (list_) list_->removeFromParent();
    list_ = screen::add(this, SingleSupporterIndexLayer::create(this));
}

// ---- Leaving

void SingleSupporterSelectScene::mAnimateNavibarsOut() {
    HeaderControler::m_view->hideTitleBar();
    UIAnimation::shrink(bar_);
}

void SingleSupporterSelectScene::mReturnToQuestSelectScene(Object*) {
    if (!ZQDatabaseManager::getInstance()->isQuestTutorial()) replaceScene<QuestListScene>();
}

// ---- Other supporters

void SingleSupporterSelectScene::supporterReload() {
    if (showLoadingLayer(kAboveQuestFrameZ))
        setHttpConnector(HttpMethod::GET, ZQAPIManager::getSupporterAPIURL());
}

void SingleSupporterSelectScene::httpSuccessCallback(HttpConnector* connector) {
    closeLoadingLayer();
    QuestSupportersData::sharedData()->setHttpResponse(connector);
    QuestSupportersData::sharedData()->setStatus(QuestSupportersData::kLoaded);
    mCreateSingleSupporterIndexLayer();
}

// Shows an empty list, from which the player can continue without a supporter or request supporters again.
bool SingleSupporterSelectScene::httpErrorCallback(HttpConnector*) {
    QuestSupportersData::sharedData()->clear();
    mCreateSingleSupporterIndexLayer();
    return true;
}

SCENE_DOOR(SingleSupporterSelectScene)
