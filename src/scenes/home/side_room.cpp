#include "scenes/home/side_room.h"

#include <algorithm>

#include "app/chrome/bottom_navibar_layer.h"
#include "app/chrome/global_footer.h"
#include "app/chrome/global_header.h"
#include "app/widgets/screen.h"
#include "app/widgets/touch_layers.h"
#include "app/widgets/ui_animation.h"
#include "client/base/language_manager.h"
#include "client/data/dashboard_info_manager.h"

TouchEffectLayer* SideRoomFrame::addTo(tamselBase::QVSceneBaseLayer* scene) const {
    enum Z { kBarZ = 1, kChromeZ, kSparkleZ = kAboveChromeZ + 1 };
    const SceneHeader* const header = screen::add(scene, SceneHeader::create(scene), {.z = kChromeZ});
    if (title) header->getView()->showTitleBar(*title);
    screen::add(scene, SceneFooter::create(scene, FooterView::kMenu, true), {.z = kChromeZ});

    auto* const bar = screen::add(scene, BottomNavibarLayer::create(), {.z = kBarZ});
    bar->showBackGround();
    bar->showBackButton(back);
    bar->showMarqueeJson(hintKey);
    UIAnimation::grow(bar);
    return screen::add(scene, TouchEffectLayer::create(), {.z = kSparkleZ});
}

void updateFooter(int DashboardInfo::*count) {
    int& waiting = DashboardInfoManager::getInstance()->dashboard.*count;
    waiting = std::max(waiting - 1, 0);
    if (FooterControler::m_view) FooterControler::m_view->updateBadgeHome(false);
}

std::string ageText(std::int64_t seconds, int daysText) {
    constexpr std::int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
    const auto inUnitsOf = [&](std::int64_t unit, int text) {
        return std::to_string(std::max<std::int64_t>(seconds, 0) / unit) + say(text);
    };
    if (seconds > kDay) return inUnitsOf(kDay, daysText);
    return seconds > kHour ? inUnitsOf(kHour, daysText + 1) : inUnitsOf(kMinute, daysText + 2);
}
