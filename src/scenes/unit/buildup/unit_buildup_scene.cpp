// The phases of the build-up screen, the selection of the main unit, and the detail popup.
#include "scenes/unit/buildup/unit_buildup_scene.h"

#include "app/widgets/ui_animation.h"
#include "client/data/unit_local_db.h"
#include "client/data/user_decks.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"
#include "scenes/unit/table/unit_sort_setupper.h"

using namespace engine;

void UnitBuildupScene::initScene() {
    sdkbox::PluginGoogleAnalytics::logScreen("UnitBuildScene");
    kFrame.addTo(this);
    kFrame.showTitle(this, HeaderView::kEnhancement);
    bar_ = kFrame.addBar(this, "UnitBuildup", {this, &UnitBuildupScene::touchBackButton});
    showAdviceThenLoad();
}

void UnitBuildupScene::touchBackButton(Object*) {
    if (isIn(Phase::kMainChoice))
        replaceScene<UnitMenuScene>();
    else if (isIn(Phase::kMaterialChoice))
        decideSubUnits(nullptr);
    else
        returnMainUnitSelect();
}

// ---- The choice of the main unit

void UnitBuildupScene::showMainUnitTable() {
    table_ = addUnitTable(this, bar_,
                          {.setFlags = {this, &Self::grayOutUnits_CacheReq},
                           .tapped = {this, &Self::showMainUnitDetail},
                           .held = {this, &Self::showMainUnitDetail}},
                          kTableZ, kTableTag);
    table_->setDistanceFromTop(scrollPositions_[Phase::kMainChoice]);
}

void UnitBuildupScene::grayOutUnits_CacheReq(UnitTableLayer* table) {
    for (const UserCardInfo& unit : table->getUnits())
        if (masterOf(unit).isItemCard || !(canGainLevel(unit) || canGainBond(unit) || canGainAbility(unit)))
            table->setGrayOutAll(unit.id);
    table->setUsingOnUnit(UserDeckData::getInstance()->copyDeckDataAll());
}

// ---- To the panel

void UnitBuildupScene::decideMainUnit(std::uint64_t userCardId) {
    const UserCardInfo* const unit = UnitCache::getInstance()->getCacheByID(userCardId);
    if (phase_ != Phase::kMainChoice || !unit) return;
    closeUnitDetail();
    mainUnit_ = *unit;
    panel_ = screen::add(this, UnitBuildupLayer::create(mainUnit_, materials_, this),
                         {.z = kPanelZ, .tag = kPanelTag});
    std::vector<MenuItem*> buttons;
    MenuItemExclusiveController::collect(panel_, buttons);
    bar_->getExclusiveTaps().entry(buttons);
    slideToPanel();
}

void UnitBuildupScene::slideToPanel() {
    scrollPositions_[phase_] = table_->getDistanceFromTop();
    phase_ = Phase::kSliding;
    table_->m_sortSetupper->remove();
    UIAnimation::slidOut(table_, nullptr, UIAnimation::kFarLeft);
    panel_->setPosition(0, 0);
    UIAnimation::slidIn(panel_, UIAnimation::kFarRight, screen::call([this] { changeToBuildLayerDone(); }));
}

void UnitBuildupScene::changeToBuildLayerDone() {
    if (HeaderView* const header = kFrame.headerOf(this)) {
        header->removeTitleBar();
        header->removeSubTitleBar();
    }
    std::exchange(table_, nullptr)->removeFromParent();
    if (totalsPanel_) std::exchange(totalsPanel_, nullptr)->removeFromParent();
    phase_ = Phase::kPanel;
}

// ---- From the panel

void UnitBuildupScene::slideToTable(void (UnitBuildupScene::*done)()) {
    phase_ = Phase::kSliding;
    UIAnimation::slidOut(panel_, nullptr, UIAnimation::kFarRight);
    UIAnimation::slidIn(table_, UIAnimation::kFarLeft, screen::call([this, done] { (this->*done)(); }));
}

void UnitBuildupScene::returnMainUnitSelect() {
    if (!isIn(Phase::kPanel)) return;
    dropMaterials();
    showMainUnitTable();
    slideToTable(&UnitBuildupScene::changeToMainUnitTableDone);
}

void UnitBuildupScene::changeToMainUnitTableDone() {
    std::exchange(panel_, nullptr)->removeFromParent();
    kFrame.showTitle(this, HeaderView::kEnhancement);
    phase_ = Phase::kMainChoice;
}

// ---- The detail popup

UnitDetailLayer* UnitBuildupScene::detail() const {
    for (const Ref<Node>& child : getChildren())
        if (auto* const popup = dynamic_cast<UnitDetailLayer*>(child.get())) return popup;
    return nullptr;
}

bool UnitBuildupScene::isSelectable(const Item* item) const {
    return !table_->isSliding() && !item->getIcon()->isGrayOut();
}

void UnitBuildupScene::showMainUnitDetail(Item* item) {
    if (!isIn(Phase::kMainChoice) || !isSelectable(item)) return;
    const std::uint64_t id = item->getCard().id;
    UnitDetailLayer* const popup = showUnitDetail(id, true);
    if (!popup) return;
    popup->setFavoriteButtonCallback([this, icon = Ref(item->getIcon())] { pushFavoriteButton(icon.get()); });
    popup->setDecideButtonCallback([this, id] { decideMainUnit(id); });
}

void UnitBuildupScene::showSubUnitDetail(Item* item) {
    if (isIn(Phase::kMaterialChoice) && isSelectable(item)) showUnitDetail(item->getCard().id, false);
}

void UnitBuildupScene::showBaseDetail() {
    if (isIn(Phase::kPanel)) showUnitDetail(mainUnit_.id, false);
}

UnitDetailLayer* UnitBuildupScene::showUnitDetail(std::uint64_t userCardId, bool withDecide) {
    const DetailSetup setup{.onClose = [this] { closeUnitDetail(); },
                            .handler = this,
                            .showDecide = withDecide,
                            .showFavorite = withDecide,
                            .readOnly = !withDecide};
    UnitDetailLayer* const popup = addUnitDetail(this, userCardId, setup, kDetailZ, kDetailTag);
    if (popup) setCoveredByPopup(bar_, table_, true);
    return popup;
}

SCENE_DOOR(UnitBuildupScene)
