// What opens over the deck editor: a unit's detail, from a deck or from the table, and the skill editor.
#include "app/chrome/global_footer.h"
#include "scenes/unit/decks/deck_edit_scene.h"

using namespace engine;

void DeckEditScene::setCovered(bool covered) {
    lockDeckPager(covered);
    if (unitTable_) unitTable_->setCovered(covered);
    bar_->setTouchEnabledMenu(!covered);
    if (FooterView* const footer = getChildByTag<SceneFooter>(kFooterTag)->getView())
        InteractionLock::setTouchEnabled(footer, !covered);
}

// ---- The detail

void DeckEditScene::callLongTouchSelected(Node* node) {
    const auto* const icon = dynamic_cast<UnitIcon*>(node);
    if (icon && !isPopupOpen() && !unitTable_ && skillButtonController_.isThrough())
        openUnitDetail(icon->getCard().id, false);
}

UnitDetailLayer* DeckEditScene::openUnitDetail(std::uint64_t userCardId, bool toChoose) {
    UnitDetailLayer* const detail = UnitDetailLayer::create(userCardId, toChoose, toChoose);
    if (!detail) return nullptr;
    detail->setCloseButtonCallback([this] { closeUnitAboutPopup(); });
    detail->handler = this;
    detail->open(false);
    addChild(detail, kPopupZ, kPopupTag);
    setCovered(true);
    return detail;
}

void DeckEditScene::closeUnitAboutPopup() {
    if (auto* const detail = getChildByTag<UnitDetailLayer>(kPopupTag)) detail->close();
}

void DeckEditScene::pushFavoriteButton(UnitIcon* icon) {
    if (icon->callFavoriteAPI(this, kFavorite, kUnfavorite)) wait();
}

void DeckEditScene::requestSkillEquipCloseFromDetail() {
    skills_.save(getChildByTag<UnitDetailLayer>(kPopupTag));
}

// ---- The skill editor

void DeckEditScene::openSkillEquipLayer(int position) {
    const UserCardInfo* const unit = unitAt(position);
    if (!unit || isPopupOpen() || unitTable_) return;
    SkillEquipLayer* const editor = SkillEquipLayer::create(*unit, SkillEquipLayer::kTouchPriority);
    editor->handler = this;
    editor->open();
    addChild(editor, kPopupZ, kPopupTag);
    setCovered(true);
}

void DeckEditScene::requestSkillEquipClose() {
    setCovered(false);
    skills_.save(getChildByTag<SkillEquipLayer>(kPopupTag));
}
