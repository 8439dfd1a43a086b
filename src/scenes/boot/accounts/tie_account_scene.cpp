// The publisher's page on which a game is tied to an account, over the whole window. The page hands name and
// password back through a link, and the boot logs in with them from then on. The menu pushes it.
#include "app/scene/quib_web_view_native_call_delegate.h"
#include "app/scene/zq_base_scene.h"
#include "app/widgets/screen.h"
#include "app/widgets/ui_utilities.h"
#include "client/account/identity.h"
#include "client/account/platform_pages.h"
#include "client/base/format_text.h"
#include "client/base/plm_data.h"
#include "engine/base/encodings.h"
#include "framework/media/bridge/web_view_delegate.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

namespace {

constexpr int kWebViewId = 1, kInPoints = 1;
constexpr std::string_view kHandOverLogin = "send2game?data";  // then "=" and the login

// Up to the first sign that is not of its alphabet.
std::string base64_decode(std::string_view text) {
    constexpr const char* kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    return engine::decodeBase64(text.substr(0, text.find_first_not_of(kAlphabet)));
}

// "name/password". Half a login would cost the one that works.
void takeLogin(const std::string& login) {
    const std::size_t slash = login.find('/');
    if (slash == 0 || slash == std::string::npos || slash + 1 == login.size()) return;
    exchangeLogin(login.substr(0, slash), login.substr(slash + 1));
}

}  // namespace

class TieAccountScene : public ZQBaseScene<TieAccountScene>,
                        public tamselBase::QVWebViewDelegate<TieAccountScene>,
                        public QuibWebViewNativeCallDelegate<TieAccountScene> {
public:
    static bool callbackForWebViewShouldStartLoadWithRequest(const char* url, void*, int) {
        onScene([address = std::string(url ? url : "")](TieAccountScene& scene) { scene.follow(address); });
        return true;
    }

    static void callbackForWebViewDidFinishLoad(int) {
        onScene([](TieAccountScene& scene) { scene.showsOwnPage_ = plm::isOwnPage(scene.address_); });
    }

    // Its own link is the only other way out.
    static void callbackForWebViewDidFailLoadWithError(const char*) {
        onScene([](TieAccountScene&) { popScene(); });
    }

private:
    static void onScene(std::function<void(TieAccountScene&)> step) {
        handOver([step = std::move(step)] {
            if (TieAccountScene* const scene = mScene(); scene && scene == top()) step(*scene);
        });
    }

    void initScene() override {
        sdkbox::PluginGoogleAnalytics::logScreen("TieAccountScene");
        attach();
        setResumeHook(attach);
        setNativeCall("nativecall", &TieAccountScene::nativeCall, ArgumentEnd::address);

        const plmData* const session = plmData::getInstance();
        const std::string data =
            formatText("tie_code=%s&user_id=%s&session_key=%s&game_id=%d&country_id=%s&lang=%s",
                       session->getTiecode().c_str(), session->getUserId().c_str(),
                       session->getSessionKey().c_str(), plmData::kGameId, "tha", "th");
        createWebView(ZQNodeUIUtil::getWebviewSize(0, 0, screen::size().width, screen::size().height),
                      plm::addressOf(plm::kTiePage), data, kWebViewId, 0, kInPoints,
                      tamselBase::WEB_VIEW_BOUNCES_OFF, {});
    }

    // A command can replace the player's login, so only the publisher's own page is obeyed.
    void follow(const std::string& address) {
        if (address.starts_with("nativecall:") || address.starts_with("webview:")) {
            if (showsOwnPage_) executeNativeCall(address.c_str());
        } else {
            address_ = address;
            showsOwnPage_ = false;
        }
    }

    bool nativeCall(const char* text) {
        const std::string_view argument = text;
        if (argument.starts_with(kHandOverLogin)) {
            takeLogin(base64_decode(argument.substr(std::min(kHandOverLogin.size() + 1, argument.size()))));
            popScene();
        } else if (argument.substr(0, argument.find('/')).find("mypage") != std::string_view::npos) {
            popScene();
        }
        return true;
    }

    std::string address_;  // of the page that shows, or is on its way
    bool showsOwnPage_ = false;
};

SCENE_DOOR(TieAccountScene)
