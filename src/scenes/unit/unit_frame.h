// What stands around the content of every unit screen: background, header, the footer with the unit tab lit,
// the sparkle under the finger, and the bar with the back button and its hint.
//
//     constexpr UnitFrame kFrame{.barZ = 3, .chromeZ = 4, .sparkleZ = 6};
//     kFrame.addTo(this);
//     bar_ = kFrame.addBar(this, "UnitList", {this, &UnitListScene::toUnitMenuScene});
#pragma once

#include <string>

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/header_view.h"
#include "client/http/http_connector.h"

class HttpJsonloader;

struct UnitFrame {
    void addTo(tamselBase::QVSceneBaseLayer* scene) const;
    // It comes up from below.
    BottomNavibarLayer* addBar(engine::Node* scene, const std::string& hintKey,
                               engine::MenuItem::Handler back) const;
    // Null while another scene has the header.
    HeaderView* headerOf(const engine::Node* scene) const;
    void showTitle(const engine::Node* scene, HeaderView::TitleBarType title) const;

    int barZ = 0, chromeZ = 0, sparkleZ = 0;  // the background is at 0
    int footerTag = 0, headerTag = 1, barTag = 2;
};

// The panel over the table's count, on which sale and build-up sum up the picks. The table under it is shown
// with this bottom margin, and its touches are stopped below the panel's top.
inline constexpr float kPickPanelRoom = 100;
engine::Sprite* addPickPanel(engine::Node* scene, int zOrder, int tag);

// Asks for what has changed; the reply is for UnitCache::updateCache.
void requestUnits(HttpJsonloader* scene, HttpTag tag);
