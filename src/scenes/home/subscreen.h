// What profile, friends, gift box and missions have in common: the frame around their content, the way back,
// and a few words.
#pragma once

#include <cstdint>
#include <string>

#include "app/chrome/screen_frame.h"
#include "app/scene/opened_from.h"
#include "app/scene/qv_scene.h"

// Background and content go at z 0.
inline constexpr ScreenFrame kSubscreenFrame{.barZ = 1,
                                             .chromeZ = 2,
                                             .sparkleZ = 4,
                                             .footerTag = ScreenFrame::kNoTag,
                                             .headerTag = ScreenFrame::kNoTag,
                                             .barTag = ScreenFrame::kNoTag,
                                             .tab = FooterView::kMenu,
                                             .background = ScreenFrame::kOwnBackground};
inline constexpr int kAboveChromeZ = 3;

// Of the screen from which this one was opened.
template <class Scene>
SceneDoor doorBackFrom() {
    return OpenedFrom<Scene>::getPrevScene() == FromBy::Menu ? doorOf<MenuScene> : doorOf<MyPageScene>;
}

// Lowers that count of things that wait for the player by one; the footer's badge may go.
void updateFooter(int DashboardInfo::*count);

// "3 hour(s) ago". `daysText` is the first of three UI texts: for days, hours and minutes.
std::string ageText(std::int64_t seconds, int daysText);
