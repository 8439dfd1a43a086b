// What stands around the content of a screen: background, header, footer, the sparkle under the finger, and
// the bar with the back button and its hint.
//
//     constexpr ScreenFrame kFrame{.barZ = 3, .chromeZ = 4, .sparkleZ = 6};
//     kFrame.addTo(this);
//     kFrame.showTitle(this, HeaderView::kUnitBox);
//     bar_ = kFrame.addBar(this, "UnitList", {this, &UnitListScene::toUnitMenuScene});
#pragma once

#include <string>

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/footer_view.h"
#include "app/chrome/header_view.h"

class TouchEffectLayer;
class VantoPollingInterrupter;

struct ScreenFrame {
    static constexpr int kNoTag = engine::Node::kNoTag;
    enum Background { kCommon, kDarkened, kGacha, kByTimeOfDay, kOwnBackground };
    enum Sparkle { kSparkle, kSparkleWithFooterArea, kNoSparkle };
    enum Bar { kAnimatedBar, kStaticBar };

    // All but the bar; gives the sparkle, if any. Header and footer ask the interrupter before they lead
    // away.
    TouchEffectLayer* addTo(tamselBase::QVSceneBaseLayer* scene,
                            VantoPollingInterrupter* interrupter = nullptr) const;
    // `back` is the back key's too.
    BottomNavibarLayer* addBar(engine::Node* scene, const std::string& hintKey,
                               engine::MenuItem::Handler back) const;
    // In place of the bar.
    void addBackButton(engine::Node* scene, engine::MenuItem::Handler back) const;
    // Null while another scene has the header.
    static HeaderView* headerOf(const engine::Node* scene);
    static void showTitle(const engine::Node* scene, HeaderView::TitleBarType title);

    // A frame that differs in one thing: kQuestFrame.with(&ScreenFrame::sparkleZ, 6).
    template <class T>
    constexpr ScreenFrame with(T ScreenFrame::*field, T value) const {
        ScreenFrame other = *this;
        other.*field = value;
        return other;
    }

    int barZ = 0, chromeZ = 0, sparkleZ = 0;  // the background is at 0
    int footerTag = 0, headerTag = 1, barTag = 2;
    FooterView::kTag tab = FooterView::kUnit;
    Background background = kCommon;
    Sparkle sparkle = kSparkle;
    Bar bar = kAnimatedBar;
};
