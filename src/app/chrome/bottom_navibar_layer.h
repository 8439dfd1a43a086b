// The bar above the footer of a sub-screen: the back button, perhaps an option button, and between them a
// running hint. The back key is the back button. Whatever is shown replaces what had its role.
//
//     auto* bar = screen::add(this, BottomNavibarLayer::create(), {.z = 3, .tag = kBarTag});
//     bar->showBackGround();
//     bar->showBackButton({this, &ItemBoxScene::toUnitMenuScene});
//     bar->showMarqueeJson("ItemBox");
#pragma once

#include <string>

#include "app/widgets/buttons.h"
#include "app/widgets/exclusive_taps.h"
#include "engine/scene/layer.h"

namespace tamselBase {
class QVSceneBaseLayer;
}
class ZQLabelTTF;

class BottomNavibarLayer : public engine::Layer {
public:
    using Handler = engine::MenuItem::Handler;
    enum Tag { kBackgroundTag = 0, kBackMenuTag = 1, kOptionMenuTag = 3, kMarqueeTag = 4 };

    static BottomNavibarLayer* create();
    static engine::Size getSize();

    void showBackGround();
    void removeBackGround();

    // ---- The buttons; after one has fired, both are dead for a moment.
    void showBackButton(Handler handler, int tag = 0);
    void showOptionButton(const std::string& image, Handler handler, int tag = 0);
    void showOptionButton(engine::Sprite* sprite, Handler handler);
    void removeOptionButton() { removeButton(optionButton_); }
    bool isOptionButtonPushed() const { return optionButton_ && optionButton_->isPushRunning(); }
    static engine::Point calcOptionButtonPosition(const engine::Sprite* sprite);
    void setTouchEnabledMenu(bool enabled);
    void keyBackClicked() override;
    // For the screen's own buttons, which then share that moment.
    MenuItemExclusiveController& getExclusiveTaps() { return taps_; }

    // ---- The hint; after the buttons, as it runs between them.
    void showMarqueeJson(const std::string& sceneKey);
    // Empty for a scene without one.
    static std::string loadMarqueeText(const std::string& sceneKey);
    void showMarquee(const std::string& text);
    void removeMarquee() { removeChildByTag(kMarqueeTag); }
    float marqueePositionX() const;
    float marqueeAreaWidth() const;
    // Hidden, and not added.
    ZQLabelTTF* createMarqueeTextLabel(const std::string& text) const;

private:
    ZQButton* addButton(engine::Sprite* sprite, Handler handler, int zOrder, int menuTag);
    void removeButton(ZQButton*& button);
    void updateBackButtonPosition();

    ZQButton* backButton_ = nullptr;  // each in a menu of its own, which is a child
    ZQButton* optionButton_ = nullptr;
    Handler back_;
    MenuItemExclusiveController taps_;
};

// For a scene whose back button leads to the menu.
class BackToMenu {
public:
    virtual ~BackToMenu() = default;
    void onTouchNaviBackButton(engine::Object* sender);

    tamselBase::QVSceneBaseLayer* naviBarScene = nullptr;  // the scene sets itself here
};

template <class T>
using ZQNaviBarDelegate = BackToMenu;
