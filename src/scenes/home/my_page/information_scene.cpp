// The notices: a page of the game's host, between a title and an OK button. Home and the menu push it. They
// count as read when the page has loaded.
#include "scenes/home/my_page/information_scene.h"

#include "app/scene/qv_scene.h"
#include "app/widgets/screen.h"
#include "app/widgets/ui_utilities.h"
#include "client/base/plm_data.h"
#include "client/http/http_manager.h"
#include "client/http/url_manager.h"
#include "client/storage/personal_database.h"
#include "client/storage/zq_database_manager.h"
#include "engine/base/notification_center.h"
#include "framework/core/util/time_helper.h"
#include "framework/media/bridge/hand_off.h"
#include "framework/media/bridge/web_view_delegate.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

using namespace engine;

namespace {

constexpr int kWebViewId = 1, kInPoints = 1;
constexpr int kFooterZ = 2, kMenuZ = 3, kMenuTag = 3;
constexpr float kButtonHeightsUp = 1.1f;

}  // namespace

class InformationScene : public tamselBase::QVScene<InformationScene>,
                         public tamselBase::QVWebViewDelegate<InformationScene> {
public:
    static bool callbackForWebViewShouldStartLoadWithRequest(const char*, void*, int) { return true; }
    static void callbackForWebViewDidFailLoadWithError(const char*) {}
    static void callbackForWebViewDidFinishLoad(int) {
        handOver([] {
            ZQDatabaseManager::getInstance()->lastReadNoticeTime = tamselBase::util::QVTimeHelper::time();
        });
    }

private:
    void initScene() override {
        sdkbox::PluginGoogleAnalytics::logScreen("InformationScene");
        attach();
        setResumeHook(attach);
        setKeypadEnabled(true);

        const float middle = screen::centre().x;
        const Sprite* const title = screen::addPicture(
            this, "ttl_information.png", {.at = {middle, screen::size().height}, .anchor = screen::kTop});
        Sprite* const footer = screen::addPicture(
            this, "bg_footer.png", {.at = {middle, 0}, .anchor = screen::kBottom, .z = kFooterZ});
        showCloseButton(footer);
        showPage(title->getContentSize().height, footer->getContentSize().height);
    }

    void showCloseButton(Node* footer) {
        MenuEx* const menu = screen::addMenu(footer, {.z = kMenuZ, .tag = kMenuTag});
        ZQButton* const button =
            screen::addButton(menu, "cmn_btn_ok.png", {this, &InformationScene::menuCallBack});
        button->setPosition({screen::centre().x, kButtonHeightsUp * button->getContentSize().height});
    }

    void showPage(float above, float below) {
        PersonalDatabase* const player = PersonalDatabase::getInstance();
        Headers headers{{"USER-AGENT", HttpManager::getUserAgent()},
                        {"X-SESSION", player->getSession()},
                        {"Locale", plmData::getInstance()->getLocale()}};
        if (const std::string code = player->getUsercode(); !code.empty()) headers["Code"] = code;

        const Size window = screen::size();
        createWebView(ZQNodeUIUtil::getWebviewSize(0, above, window.width, window.height - above - below),
                      URLManager::getAppHostBaseURL() + "/topics.html", headers, kWebViewId, 0, kInPoints,
                      tamselBase::WEB_VIEW_BOUNCES_OFF, {});
    }

    void keyBackClicked() override { menuCallBack(nullptr); }

    // Button and key may come in one frame; a second pop would take the scene below.
    void menuCallBack(Object*) {
        if (top() != this) return;
        closeWebView(kWebViewId);
        popScene();
        NotificationCenter::shared().post(kInformationClosed);
    }
};

SCENE_DOOR(InformationScene)
