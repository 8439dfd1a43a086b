#include "scenes/area/map/area_details_layer.h"

#include <algorithm>

#include "app/widgets/screen.h"
#include "client/base/format_text.h"
#include "client/base/language_manager.h"
#include "engine/text/picture_labels.h"
#include "scenes/area/map/map_geometry.h"
#include "scenes/area/ranking/ranking_utility.h"

using namespace engine;

namespace {

enum Text { kInfoOf = 283, kNoPlace = 284, kPlace = 285 };

constexpr float kFontSize = 12;
constexpr int kBeforeTheMap = -1;  // which would swallow the touch

ZQLabelTTF* createPlace(int rank) {
    return ZQLabelTTF::create(formatText(LanguageManager::getStr(rank == 0 ? kNoPlace : kPlace), rank),
                              kGameFont, kFontSize);
}

void addStanding(Node* box, float y, ZQLabelTTF* rank, int score) {
    screen::add(box, rank, {.at = {82, y}, .anchor = screen::kBottomRight});
    screen::add(box, BitmapLabel::create(std::to_string(score), kNumberFont),
                {.at = {120, y + 1}, .anchor = screen::kBottomRight, .scale = 0.55f});
}

}  // namespace

AreaDetailsLayer* AreaDetailsLayer::create(AreaDetailsLayerEventListener* listener) {
    return createWith<AreaDetailsLayer>([&](AreaDetailsLayer& details) {
        if (!details.init()) return false;
        details.listener_ = listener;
        details.setTouchMode(TouchMode::OneByOne);
        details.setTouchPriority(kBeforeTheMap);
        details.setTouchEnabled(true);
        details.setKeypadEnabled(true);
        return true;
    });
}

void AreaDetailsLayer::buildPopup() {
    screen::add(this, createPopupBox(), {.at = calcPopupBoxPoint(getPosition())});
}

Point AreaDetailsLayer::calcPopupBoxPoint(const Point& focus) {
    constexpr float kHalfWidth = 120, kAside = 90;
    constexpr float kLowerRows = area_map::kCentre.y - area_map::kCellSize / 2;
    return {std::clamp(focus.x, kHalfWidth, area_map::kSize - kHalfWidth) - focus.x,
            focus.y < kLowerRows ? kAside : -kAside};
}

Node* AreaDetailsLayer::createPopupBox() {
    Node* const box = Node::create();
    Node* const base = screen::addPicture(box, "map_popup_base_v_1_3_0.png");
    screen::addLabel(base, formatText(LanguageManager::getStr(kInfoOf), mesh_.default_name),
                     {.size = kFontSize, .maxWidth = 260}, {.at = {17, 95}, .anchor = screen::kBottomLeft});
    addStanding(base, 63, RankingUtility::createMeshPrizeName(mesh_.base_mesh_rank, kFontSize),
                mesh_.base_mesh_rank_score);
    addStanding(base, 20.5f, createPlace(mesh_.user_member_rank), mesh_.user_member_rank_score);

    MenuEx* const menu = screen::addMenu(base, {.at = {173, 52}});
    screen::addButton(menu, "local_btn_0001_on_v_1_3_0.png",
                      {this, &AreaDetailsLayer::callbackAreaRankButton});
    screen::addButton(menu, "local_btn_0002_on_v_1_3_0.png",
                      {this, &AreaDetailsLayer::callbackHarvokRankButton});
    menu->alignItemsVertically(18);
    return box;
}

bool AreaDetailsLayer::touchBegan(Touch*, Event*) {
    close();
    return false;
}
