// The first scene of every run, and where a fatal error leads. Under the loading animation it attaches the
// installed archives, finds its servers, logs in, checks version and storage and opens the session: one step
// in a frame, each set off by the end of the one before.
#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"

class StartScene : public HttpJsonloaderDelegate<StartScene>, public ZQBaseScene<StartScene> {
public:
    // Raised by a screen that has just logged the player in and starts the boot again: the title is skipped.
    static inline bool sSkipFlag = false;

    void initScene() override;
    void update(float) override;
    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }
    void touchEnded(engine::Touch*, engine::Event*) override;

    void httpSuccessCallback(HttpConnector* connector) override;
    bool httpErrorCallback(HttpConnector* connector) override;

private:
    using Step = void (StartScene::*)();
    using Request = std::shared_ptr<HttpConnector>;

    // ---- The steps, in their order
    void attachBootArchive();
    void showLoadingAnimation();
    void loadFont();
    void requestPlatformStatus();
    void requestServerTime();
    void logIn();
    void requestClientVersion();
    void leaveForUpdate() { replaceScene<UpgradeScene>(); }
    void checkStorage();
    void attachDataArchives();
    void startSession();
    void requestTerms();
    void requestProfile();
    void checkIn();
    void leaveForTitle();

    // ---- start_scene.cpp: archives, and the end of a boot that can't go on
    void attach(std::initializer_list<const char*> archives, Step then);
    void showFatalError(const std::string& message);

    // ---- start_scene_requests.cpp. Each `take` is false for a reply that says nothing.
    bool handleReply(HttpTag tag, JSON::Value reply);
    bool handleServerTime(JSON::Value reply);
    bool handleLoginReply(JSON::Value reply, std::string_view accepted);
    bool handleClientVersion(JSON::Value reply);
    bool handleSession(JSON::Value reply);
    bool handleProfile(JSON::Value reply);
    void warnOfWrongClock();
    static void startPaymentServer();

    void showGameLostDialog(Step then);
    void tryNextHost(const Request& request, const std::string& url);
    void offerRetry(const Request& request, int text);
    void confirmGameDeletion(std::function<void()> onYes);
    void beginAsNewPlayer();
    static void clearData();
    void showDialog(const std::string& text, std::function<void()> then);

    // What is done once in a process.
    static inline bool sOneTimeFlag = false, sSetTimeFlag = false, sPaymentFlag = false;

    Step next_ = nullptr;  // null while it waits
    int failedHosts_ = 0;  // since the last good reply
    // The account's key, in place of a spoilt one. Stored when its session opens the same game.
    std::string fallbackUUID_;
    bool versionRequested_ = false;
};
