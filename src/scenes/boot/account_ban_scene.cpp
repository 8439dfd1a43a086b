// The screen for a player whose account has been banned by the server. He can't go back, only open the help
// page.
#include "app/scene/zq_base_scene.h"
#include "app/widgets/screen.h"
#include "client/account/linker_vanto.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

class AccountBanScene : public ZQBaseScene<AccountBanScene> {
    static constexpr float kButtonY = 30;

    void initScene() override {
        sdkbox::PluginGoogleAnalytics::logScreen("AccountBanScene");
        const Node* const notice = screen::addPicture(this, "ban_tmp.png", {.at = screen::centre()});
        screen::addButton(screen::addMenu(this), "cmn_btn_yes.png",
                          {this, &AccountBanScene::updateContextCallback},
                          {.at = {notice->getContentSize().width / 2, kButtonY}});
    }

    void updateContextCallback(Object*) { LinkerVanto::linkToFaq(); }
};

SCENE_DOOR(AccountBanScene)
