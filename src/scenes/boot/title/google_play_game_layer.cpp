#include "scenes/boot/title/google_play_game_layer.h"

#include "app/widgets/screen.h"
#include "client/account/zq_play_game_service.h"

using namespace engine;

namespace {

enum Button { kOpenWindow, kSignIn, kSignOut, kAchievements };

constexpr int kTouchPriority = -256;
constexpr Point kIconPosition{25, 20}, kWindowPosition{45, 77};

void offer(ZQButton* icon, bool offered) {
    icon->setVisible(offered);
    icon->setEnabled(offered);
}

}  // namespace

GooglePlayGameLayer* GooglePlayGameLayer::create(PlayGameLayerListener* listener) {
    return createWith<GooglePlayGameLayer>([listener](GooglePlayGameLayer& layer) {
        if (!layer.init()) return false;
        layer.listener_ = listener;
        layer.initView(ZQPlayGameService::isSignedIn());
        return true;
    });
}

void GooglePlayGameLayer::initView(bool signedIn) {
    const MenuItem::Handler handler{this, &GooglePlayGameLayer::buttonCallback};
    Menu* const icons = screen::addMenu(this);
    icons->setTouchPriority(kTouchPriority);
    signedInIcon_ =
        screen::addButton(icons, "ic_play_games_on.png", handler, {.at = kIconPosition, .tag = kOpenWindow});
    signedOutIcon_ =
        screen::addButton(icons, "ic_play_games_off.png", handler, {.at = kIconPosition, .tag = kSignIn});

    window_ = screen::add(this, Layer::create());
    Menu* const buttons =
        screen::addMenu(screen::addPicture(window_, "play_gemes_bg_waku.png", {.at = kWindowPosition}));
    buttons->setTouchPriority(kTouchPriority);
    screen::addButton(buttons, "play_gemes_logout.png", handler, {.at = {44, 54}, .tag = kSignOut});
    screen::addButton(buttons, "play_gemes_achievements.png", handler,
                      {.at = {44, 22}, .tag = kAchievements});

    setSignIn(signedIn);
    setVisiblePlayWindow(false);
    scheduleUpdate();
}

void GooglePlayGameLayer::setSignIn(bool signedIn) {
    signedIn_ = signedIn;
    offer(signedInIcon_, signedIn);
    offer(signedOutIcon_, !signedIn);
    if (!signedIn) setVisiblePlayWindow(false);
}

void GooglePlayGameLayer::setVisiblePlayWindow(bool visible) {
    window_->setPosition(visible ? 0 : screen::size().width, 0);
}

void GooglePlayGameLayer::update(float) {
    if (ZQPlayGameService::isSignedIn() != signedIn_) setSignIn(!signedIn_);
}

void GooglePlayGameLayer::buttonCallback(Object* sender) {
    switch (static_cast<Node*>(sender)->getTag()) {
        case kOpenWindow:
            return setVisiblePlayWindow(true);
        case kSignIn:
            return listener_->callbackLogin();
        case kSignOut:
            return listener_->callbackLogout();
        case kAchievements:
            return listener_->callbackAchive();
    }
}
