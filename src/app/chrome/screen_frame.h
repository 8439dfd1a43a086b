// What stands around the content of the unit screens, the gacha and the shop: background, header, footer, the
// sparkle under the finger, and the bar with the back button and its hint.
//
//     constexpr ScreenFrame kFrame{.barZ = 3, .chromeZ = 4, .sparkleZ = 6};
//     kFrame.addTo(this);
//     bar_ = kFrame.addBar(this, "UnitList", {this, &UnitListScene::toUnitMenuScene});
#pragma once

#include <string>

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/footer_view.h"
#include "app/chrome/header_view.h"
#include "app/scene/background_layer.h"

class TouchEffectLayer;
class VantoPollingInterrupter;

struct ScreenFrame {
    // All but the bar; gives the sparkle. Header and footer ask the interrupter before they lead away.
    TouchEffectLayer* addTo(tamselBase::QVSceneBaseLayer* scene,
                            VantoPollingInterrupter* interrupter = nullptr) const;
    // It comes up from below.
    BottomNavibarLayer* addBar(engine::Node* scene, const std::string& hintKey,
                               engine::MenuItem::Handler back) const;
    // Null while another scene has the header.
    HeaderView* headerOf(const engine::Node* scene) const;
    void showTitle(const engine::Node* scene, HeaderView::TitleBarType title) const;

    int barZ = 0, chromeZ = 0, sparkleZ = 0;  // the background is at 0
    int footerTag = 0, headerTag = 1, barTag = 2;
    FooterView::kTag tab = FooterView::kUnit;
    BackgroundLayer::BG_IMAGE background = BackgroundLayer::kCommon;
    bool darkened = false;  // the background, to half
};
