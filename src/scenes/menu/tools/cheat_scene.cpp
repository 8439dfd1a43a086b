// A full-screen web page for developers, loaded from the game's server. The debug screens open it.
#include "app/scene/trusted_page_scene.h"
#include "client/http/http_manager.h"
#include "client/http/url_manager.h"
#include "client/storage/personal_database.h"

class CheatScene : public TrustedPageScene<CheatScene> {
    void initScene() override {
        setNativeCall("nativecall", &CheatScene::nativeCall);
        openPage(URLManager::getCheatURL(),
                 Headers{{"USER-AGENT", HttpManager::getUserAgent()},
                         {"X-SESSION", PersonalDatabase::getInstance()->getSession()}});
    }

    // The "/" rejects longer host names that start with the trusted one.
    bool isTrusted(std::string_view address) const override {
        return address.starts_with("https://") && address.starts_with(URLManager::getAppHostBaseURL() + "/");
    }

    bool nativeCall(const char* parameter) {
        if (std::string_view(parameter) == "Close") changeSceneHandler();
        return true;
    }

    void changeSceneHandler() override { replaceScene<MyPageScene>(); }
};

SCENE_DOOR(CheatScene)
