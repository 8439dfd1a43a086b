#include "scenes/unit/unit_screen.h"

#include "app/chrome/bottom_navibar_layer.h"
#include "app/requests/http_jsonloader_delegate.h"
#include "scenes/unit/table/unit_sort_setupper.h"

using namespace engine;

void requestUnits(HttpJsonloader* scene, HttpTag tag) {
    const CacheUpdateRequest request = UnitCache::getInstance()->getUpdateRequest();
    scene->setHttpConnector(request.method, request.url, request.body(), tag);
}

// ---- The table

UnitTableLayer* addUnitTable(Node* scene, BottomNavibarLayer* bar, const TableSetup& setup, int zOrder,
                             int tag) {
    scene->removeChildByTag(tag);
    UnitTableLayer* const table =
        screen::add(scene, UnitTableLayer::create(cachedUnits()), {.z = zOrder, .tag = tag});
    setup.setFlags(table);
    table->setUnitTapCallback(setup.tapped);
    table->setUnitLongTouchCallback(setup.held);
    table->m_selectManager = setup.selectManager;
    table->showUnits(setup.margin);
    UnitSortSetupper::createAndAddChild(scene, bar, table, setup.margin)->m_sortedSelector = setup.setFlags;
    return table;
}

Sprite* addPickPanel(Node* scene, int zOrder, int tag) {
    constexpr float kAboveCount = 133;
    Sprite* const panel = screen::addPicture(scene, "unit_skill_sell_bg.png", {.z = zOrder, .tag = tag});
    panel->setPosition(screen::centre().x, kAboveCount + screen::middleOf(panel).y);
    return panel;
}

// ---- The detail

UnitDetailLayer* addUnitDetail(Node* scene, std::uint64_t userCardId, const DetailSetup& setup, int zOrder,
                               int tag) {
    UnitDetailLayer* const detail =
        screen::add(scene, UnitDetailLayer::create(userCardId, setup.showDecide, setup.showFavorite),
                    {.z = zOrder, .tag = tag});
    if (!detail) return nullptr;
    detail->setCloseButtonCallback(setup.onClose);
    detail->handler = setup.handler;
    detail->open(false);
    if (setup.readOnly) detail->setOptionButtonEnable(false);
    return detail;
}

void setCoveredByPopup(BottomNavibarLayer* bar, UnitTableLayer* table, bool covered) {
    bar->setTouchEnabledMenu(!covered);
    if (table) table->setCovered(covered);
}
