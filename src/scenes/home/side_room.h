// What profile, friends, gift box and missions have in common: the frame around their content, the way back,
// and a few words.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "app/chrome/header_view.h"
#include "app/scene/opened_from.h"
#include "app/scene/qv_scene.h"

class TouchEffectLayer;

// Header, footer, the bar with the back button and its hint, and the sparkle under the finger. Background and
// content go at z 0.
struct SideRoomFrame {
    static constexpr int kAboveChromeZ = 3;

    TouchEffectLayer* addTo(tamselBase::QVSceneBaseLayer* scene) const;

    std::optional<HeaderView::TitleBarType> title{};
    std::string hintKey;
    engine::MenuItem::Handler back;  // also the back key's
};

// Of the screen from which this one was opened.
template <class Scene>
SceneDoor doorBackFrom() {
    return OpenedFrom<Scene>::getPrevScene() == FromBy::Menu ? doorOf<MenuScene> : doorOf<MyPageScene>;
}

// Lowers that count of things that wait for the player by one; the footer's badge may go.
void updateFooter(int DashboardInfo::*count);

// "3 hour(s) ago". `daysText` is the first of three UI texts: for days, hours and minutes.
std::string ageText(std::int64_t seconds, int daysText);
