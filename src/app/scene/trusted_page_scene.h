// A scene that is one web page over the whole window, led by that page's commands. They can end the game or
// replace the player's login, so they count only while a page that the scene trusts is loaded. The scene adds
// its own with setNativeCall, and gets them on the GL thread.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "app/scene/quib_web_view_native_call_delegate.h"
#include "app/scene/zq_base_scene.h"
#include "app/widgets/screen.h"
#include "app/widgets/ui_utilities.h"
#include "framework/media/bridge/web_view_delegate.h"

template <class T>
class TrustedPageScene : public ZQBaseScene<T>,
                         public tamselBase::QVWebViewDelegate<T>,
                         public QuibWebViewNativeCallDelegate<T> {
public:
    static bool callbackForWebViewShouldStartLoadWithRequest(const char* url, void*, int) {
        runOnScene(
            [address = std::string(url ? url : "")](TrustedPageScene& scene) { scene.follow(address); });
        return true;
    }

    static void callbackForWebViewDidFinishLoad(int) {
        runOnScene([](TrustedPageScene& scene) { scene.acceptsCommands_ = scene.isTrusted(scene.address_); });
    }

    // The page's own links are the only other way out.
    static void callbackForWebViewDidFailLoadWithError(const char*) {
        runOnScene([](TrustedPageScene& scene) { scene.changeSceneHandler(); });
    }

protected:
    virtual bool isTrusted(std::string_view address) const = 0;
    // Leaves the scene, and with it the page.
    virtual void changeSceneHandler() = 0;

    // With a form's data to post, or with headers.
    template <class Request>
    void openPage(const std::string& url, const Request& request) {
        constexpr int kWebViewId = 1, kInPoints = 1;
        this->attach();
        this->setResumeHook(this->attach);
        this->createWebView(ZQNodeUIUtil::getWebviewSize(0, 0, screen::size().width, screen::size().height),
                            url, request, kWebViewId, 0, kInPoints, tamselBase::WEB_VIEW_BOUNCES_OFF, {});
    }

private:
    static void runOnScene(std::function<void(TrustedPageScene&)> step) {
        postToGlThread([step = std::move(step)] {
            if (T* const scene = T::mScene(); scene && scene == T::top()) step(*scene);
        });
    }

    void follow(const std::string& address) {
        if (address.starts_with("nativecall:") || address.starts_with("webview:")) {
            if (acceptsCommands_) this->executeNativeCall(address.c_str());
        } else {
            address_ = address;
            acceptsCommands_ = false;
        }
    }

    std::string address_;  // of the page that shows, or is on its way
    bool acceptsCommands_ = false;
};
