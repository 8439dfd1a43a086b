// The phone that the game runs on: its Java machine with the application's Java part, the hand-off to the GL
// thread, the store, what it shows and records, and what a player or tester does to it.
//
// The main loop calls runFrame(); tests call pass() and the controls. GL thread only, except where a part
// says otherwise.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <thread>
#include <utility>

#include "phone/assets/asset_manager.h"
#include "phone/device/main_queue.h"
#include "phone/device/profile.h"
#include "phone/device/records.h"
#include "phone/device/screen.h"
#include "phone/device/store.h"
#include "phone/java/java_vm.h"

namespace phone::device {

struct TextSize {  // pixels; characters from the start that fit
    int width = 0;
    int height = 0;
    int characters = 0;
};
// One line of text in a font (path or name) of a size in pixels, up to a width in pixels.
using MeasureText = std::function<std::optional<TextSize>(const std::string& text, const std::string& font,
                                                          float size, float widthLimit)>;

struct Page {
    bool loaded = false;
    std::string text;  // of the page, or what went wrong
};
using PageDone = std::function<void(Page)>;

struct Options {
    MainQueue::Clock clock = {};  // time since some start; the real one when empty
    assets::Storage assets = assets::Storage::files;
};

class Phone {
public:
    explicit Phone(Profile profile, Options options = {});
    ~Phone();
    Phone(const Phone&) = delete;
    Phone& operator=(const Phone&) = delete;

    // The one that runs in this program, or null.
    static Phone* current();

    // Filled in by whoever knows how, before the game starts.
    MeasureText measureText;
    // Width and height in pixels of the surface that the game draws on: the window's, where there is one.
    std::function<std::pair<int, int>()> surfaceSize = [this] {
        return std::pair(profile.width, profile.height);
    };
    // Fetches a page and calls back on any thread; without it every page is loaded and empty.
    std::function<void(const WebPanel& request, PageDone done)> loadPage;
    // The desk's clipboard; a phone that lies on none keeps what is copied itself.
    std::function<java::Text()> readClipboard = [this] { return clipboard_; };
    std::function<void(const java::Text& text)> writeClipboard = [this](const java::Text& text) {
        clipboard_ = text;
    };
    struct {
        std::function<void()> enterBackground;
        std::function<void()> enterForeground;
    } application;

    // Loads the game's native part and gives it the surface. False when the program has none.
    bool start();
    // What waits for the GL thread, then the frame. Nothing while in the background.
    void runFrame(const std::function<void()>& frame);
    void pass() { runFrame({}); }

    // What can be done to a phone.
    void enterBackground();
    void enterForeground(bool contextLost = false);
    bool inBackground() const { return inBackground_; }
    void loseContext();  // the surface comes back at once
    void setSilent(bool silent);
    bool silent() const { return silent_; }
    void sendPushToken(const java::Text& token);  // nothing = there is none
    void sendNotification(const std::string& text);
    void sendNotificationError(const std::string& text);
    void sendLocalNotification(const std::string& first, const std::string& second);
    void closeApp();  // back to the game
    // In the web view of that number; also page commands, as "webview://title_back".
    void followLink(int id, const std::string& address);
    void setPosition(Position position);
    // Launch link, free space and the rest are plain facts: change them in `profile`.

    // Answers of other services.
    enum class SignIn { accepted, cancelled, failed } gameServiceAnswer = SignIn::accepted;

    // For callbacks that may come on any thread: they then come on a second one.
    bool callbacksOnSecondThread = false;
    void deliver(std::function<void()> callback);  // in a later pass

    Profile profile;
    Records records;
    Screen screen;
    java::Machine machine;
    MainQueue queue;
    Store store;

    // Used by the Java classes.
    void showToast(const std::string& text);
    void openAddress(const std::string& address);
    void showApp(const std::string& name, const std::string& text);
    bool addWebView(WebPanel panel);
    void loadWebView(std::uint64_t serial);
    WebPanel* webView(int id);  // the one on top; null when there is none
    void removeWebView(int id);
    bool locationServiceRuns = false;

private:
    void showBrowser(const std::string& address);
    void finishPage(std::uint64_t serial, int load, Page page);
    WebPanel* webViewOf(std::uint64_t serial);
    void startRenderer();

    bool inBackground_ = false;
    bool silent_ = false;
    java::Text clipboard_;
    std::uint64_t toasts_ = 0;
    std::uint64_t webViews_ = 0;
    std::thread secondThread_;
};

}  // namespace phone::device
