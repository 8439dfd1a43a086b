#include "phone/device/phone.h"

#include <atomic>
#include <fstream>
#include <thread>

#include "phone/device/phone_fixture.h"
#include "phone/device/sdkbox/plugin_facebook.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"

using namespace phone::device;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Post {
    std::vector<std::pair<int, int>>* order;
    std::thread::id* ran_on;
    int thread;
    int number;
};

void run_post(void* argument) {
    const std::unique_ptr<Post> post(static_cast<Post*>(argument));
    post->order->emplace_back(post->thread, post->number);
    *post->ran_on = std::this_thread::get_id();
}

}  // namespace

TEST_F(PhoneTest, StartsTheNativePartInOrder) {
    EXPECT_TRUE(device->start());
    device->loseContext();
    EXPECT_THAT(native.take(), ElementsAre("load", "init " + (folder / "files").string(), "renderer 640x1136",
                                           "renderer 640x1136"));
}

TEST_F(PhoneTest, PostsOfManyThreadsRunOnceEachInOrder) {
    constexpr int threads = 4;
    constexpr int posts = 250;
    std::vector<std::pair<int, int>> order;
    std::thread::id ran_on;
    std::atomic<int> finished = 0;
    std::vector<std::thread> running;
    for (int thread = 0; thread < threads; ++thread) {
        running.emplace_back([&, thread] {
            for (int number = 0; number < posts; ++number)
                call("QVHandlerDispatcherNotify", "handlerPost", "(JJI)V", reinterpret_cast<jlong>(&run_post),
                     reinterpret_cast<jlong>(new Post{&order, &ran_on, thread, number}), 1);
            device->machine.vm()->DetachCurrentThread();
            ++finished;
        });
    }
    while (finished < threads) device->pass();
    for (std::thread& thread : running) thread.join();
    device->pass();

    EXPECT_EQ(ran_on, std::this_thread::get_id());
    EXPECT_EQ(order.size(), std::size_t{threads * posts});
    std::vector<int> next(threads);
    for (const auto& [thread, number] : order) EXPECT_EQ(number, next[thread]++);
}

TEST_F(PhoneTest, PostsMadeInAPassWaitForTheNext) {
    std::string order;
    device->queue.post([&] {
        order += "a";
        device->queue.post([&] { order += "c"; });
    });
    device->queue.post([&] { order += "b"; });
    device->enterBackground();
    device->pass();
    EXPECT_EQ(order, "") << "nothing runs in the background";
    device->enterForeground();
    device->pass();
    EXPECT_EQ(order, "ab");
    device->pass();
    EXPECT_EQ(order, "abc");
    device->queue.postAfter(std::chrono::seconds(1), [&] { order += "d"; });
    device->pass();
    now += std::chrono::seconds(1);
    device->pass();
    EXPECT_EQ(order, "abcd");
}

TEST_F(PhoneTest, BackgroundAndReturnReachTheGame) {
    std::vector<std::string>& calls = native.calls;
    device->application = {.enter_background = [&] { calls.push_back("background"); },
                           .enter_foreground = [&] { calls.push_back("foreground"); },
                           .end = {}};
    device->enterBackground();
    device->enterBackground();
    device->enterForeground(true);
    device->enterForeground();
    EXPECT_THAT(native.take(), ElementsAre("background", "renderer 640x1136", "foreground"));
}

TEST_F(PhoneTest, PagesAreAskedForLoadedAndReported) {
    const auto add = [&](const char* url) {
        call("QVWebViewDispatcherNotify", "addWebView",
             "(IIIILjava/lang/String;Ljava/lang/String;IIIZLjava/lang/String;Ljava/lang/String;)Z", 1, 2, 3,
             4, string(url), string("a=b"), 1, 0, 0, false, string(""), string(""));
    };
    add("https://host/page");
    EXPECT_THAT(native.take(), IsEmpty()) << "never inside the call";
    passes(3);
    EXPECT_THAT(native.take(), ElementsAre("start https://host/page 1", "finished 1"));
    ASSERT_NE(device->webView(1), nullptr);
    EXPECT_EQ(device->webView(1)->body, "a=b");
    EXPECT_EQ(device->webView(1)->rectangle.height, 4);

    device->followLink(1, "webview://title_back");
    passes(3);
    EXPECT_THAT(native.take(), ElementsAre("start webview://title_back 1")) << "asked, never loaded";

    // The next scene's view of the same number outlives the removal by the scene before.
    add("https://host/next");
    call("QVWebViewDispatcherNotify", "removeWebView", "(I)V", 1);
    ASSERT_EQ(device->screen.web_views.size(), 1u);
    EXPECT_EQ(device->webView(1)->url, "https://host/next");

    native.should_refuse = [&](const std::string&) {
        call("QVWebViewDispatcherNotify", "removeWebView", "(I)V", 1);
        return false;
    };
    passes(3);
    EXPECT_THAT(native.take(), ElementsAre("start https://host/next 1"))
        << "removed while it was asked about";
    EXPECT_EQ(device->webView(1), nullptr);

    native.should_refuse = nullptr;
    device->load_page = [](const WebPanel&, const PageDone& done) {
        done({.loaded = false, .text = "down"});
    };
    add("https://host/lost");
    passes(3);
    EXPECT_THAT(native.take(), ElementsAre("start https://host/lost 1", "failed down"));
}

TEST_F(PhoneTest, ServicesAnswerInOrderOnEitherThread) {
    const std::string token = "token " + device->profile.push_token.value();
    for (const bool second_thread : {false, true}) {
        device->callbacks_on_second_thread = second_thread;
        call("QVPlayGameService", "postStartSignIn", "()V");
        call("QVNotificationDispatcherNotify", "registNotification", "()V");
        passes(4);
        device->sendPushToken({});
        device->pass();
        if (second_thread) device.reset();  // waits for them
        EXPECT_THAT(native.take(), ElementsAre("state 01", token, "state 10", "result 10", "token null"));
    }
}

TEST_F(PhoneTest, ToastsGoAndTheClipboardStays) {
    call("QXToastManager", "showMessage", "(Ljava/lang/String;II)V", string("first"), 0, 0);
    now += std::chrono::milliseconds(1500);
    call("QXToastManager", "showMessage", "(Ljava/lang/String;II)V", string("second"), 0, 0);
    now += std::chrono::milliseconds(1500);
    device->pass();
    EXPECT_EQ(device->screen.toast, "second") << "the first one's end is not the second one's";
    now += std::chrono::milliseconds(1500);
    device->pass();
    EXPECT_EQ(device->screen.toast, "");

    call("QVClipboardDispatcherNotify", "setStringToClipboard", "(Ljava/lang/String;)V", string("ID: 1"));
    EXPECT_EQ(device->clipboard, "ID: 1");
    call("QVUrlSchemeDispatcherNotify", "execUrlScheme", "(Ljava/lang/String;)V", string(""));
    EXPECT_THAT(device->records.of("url"), IsEmpty());
}

TEST_F(PhoneTest, TheProfileKeepsWhatThePhoneIs) {
    const std::string id = device->profile.android_id;
    EXPECT_EQ(id.size(), 16u);
    device->profile.model = "Other";
    device->profile.push_token.reset();
    device->profile.save();
    restart();
    EXPECT_EQ(device->profile.android_id, id);
    EXPECT_EQ(device->profile.model, "Other");
    EXPECT_EQ(device->profile.push_token, std::nullopt);

    std::ofstream(folder / "profile.json") << R"({"width": "wide", "model": "Third"})";
    restart();
    EXPECT_EQ(device->profile.width, 640);
    EXPECT_EQ(device->profile.model, "Third");
    std::ofstream(folder / "profile.json") << "{";
    restart();
    EXPECT_EQ(device->profile.model, "Desktop");
}

TEST_F(PhoneTest, KitsRecordAndAnswerLater) {
    sdkbox::PluginGoogleAnalytics::logScreen("TitleScene");
    sdkbox::PluginGoogleAnalytics::logEvent("Pressed:UI", "Pressed:UI:HeadView:ShopScene", "", 0);
    EXPECT_EQ(device->records.last("screen"), (Record{"screen", {"TitleScene"}}));
    EXPECT_EQ(device->records.last("event")->values[1], "Pressed:UI:HeadView:ShopScene");

    struct Listener : sdkbox::FacebookListener {
        void onLogin(bool ok, const std::string&) override { heard += ok ? "in " : "out "; }
        void onPermission(bool ok, const std::string&) override { heard += ok ? "granted " : "refused "; }
        void onFetchFriends(bool, const std::string&) override {}
        std::string heard;
    } listener;
    using sdkbox::PluginFacebook;
    PluginFacebook::setListener(&listener);
    PluginFacebook::script.refused_permissions = {"email"};
    PluginFacebook::login({"email", "user_friends"});
    EXPECT_EQ(listener.heard, "");
    device->pass();
    PluginFacebook::requestReadPermissions({"email"});
    device->pass();
    EXPECT_EQ(listener.heard, "in refused ");
    restart();
    EXPECT_TRUE(PluginFacebook::isLoggedIn());
    EXPECT_THAT(PluginFacebook::getPermissionList(), ElementsAre("public_profile", "user_friends"));

    PluginFacebook::requestReadPermissions({"user_friends"});
    PluginFacebook::setListener(nullptr);
    device->pass();
    PluginFacebook::logout();
    EXPECT_EQ(PluginFacebook::getAccessToken(), "");
    EXPECT_EQ(listener.heard, "in refused ");
    PluginFacebook::script = {};
}
