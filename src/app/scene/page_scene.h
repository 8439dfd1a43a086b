// The base of a pushed scene that shows one page of the game's host, between a title and an OK button. The
// page is asked for in the player's name and language; its links load in its place.
#pragma once

#include <map>
#include <string>

#include "app/scene/qv_scene.h"
#include "engine/ui/menu_items.h"
#include "framework/media/bridge/web_view_delegate.h"

namespace page_scene {

// Gives the room that is left between the two, in points from the top.
engine::Rect addTitleAndFooter(engine::Node* scene, const std::string& titlePicture,
                               engine::MenuItem::Handler close);
std::string addressOf(const std::string& path);
std::map<std::string, std::string> playerHeaders();

}  // namespace page_scene

template <class T>
class PageScene : public tamselBase::QVScene<T>, public tamselBase::QVWebViewDelegate<T> {
public:
    // T may hide them with its own.
    static bool callbackForWebViewShouldStartLoadWithRequest(const char*, void*, int) { return true; }
    static void callbackForWebViewDidFinishLoad(int) {}
    static void callbackForWebViewDidFailLoadWithError(const char*) {}

protected:
    void showPage(const std::string& titlePicture, const std::string& path,
                  std::map<std::string, std::string> headers = {}) {
        constexpr int kInPoints = 1;
        T::attach();
        this->setResumeHook(T::attach);
        this->setKeypadEnabled(true);
        headers.merge(page_scene::playerHeaders());
        this->createWebView(
            page_scene::addTitleAndFooter(this, titlePicture, {this, &PageScene::closeCallback}),
            page_scene::addressOf(path), headers, kWebViewId, 0, kInPoints, tamselBase::WEB_VIEW_BOUNCES_OFF,
            {});
    }
    // After the pop.
    virtual void didClose() {}

private:
    static constexpr int kWebViewId = 1;

    void keyBackClicked() override { closeCallback(nullptr); }

    // Button and key may come in one frame; a second pop would take the scene below.
    void closeCallback(engine::Object*) {
        if (T::top() != this) return;
        this->closeWebView(kWebViewId);
        T::popScene();
        didClose();
    }
};
