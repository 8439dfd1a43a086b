// The deck editor's table of units, which slides in for the position that was tapped. The decks are gone
// meanwhile, and come back as they are then.
#include <algorithm>

#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"
#include "client/data/unit_local_db.h"
#include "client/data/user_decks.h"
#include "scenes/unit/decks/deck_edit_scene.h"
#include "scenes/unit/table/unit_sort_setupper.h"

using namespace engine;

void DeckEditScene::createUnitTable() {
    unitTable_ = UnitTableLayer::create(cachedUnits());
    unitTable_->setUnitTapCallback({this, &DeckEditScene::selectUnit});
    unitTable_->setUnitLongTouchCallback({this, &DeckEditScene::selectUnit});
    grayOutUnits(unitTable_);
    unitTable_->showUnits();
    addChild(unitTable_, kTableZ, kTableTag);
    UnitSortSetupper::createAndAddChild(this, bar_, unitTable_)->m_sortedSelector = {
        this, &DeckEditScene::grayOutUnits};

    isSliding_ = true;
    lockDeckPager(true);
    UIAnimation::slidIn(unitTable_);
    UIAnimation::slidOut(deckView_, screen::call([this] { moveToUnitSelect(); }));
}

// The deck's other units can be chosen: they change places.
void DeckEditScene::grayOutUnits(UnitTableLayer* table) {
    const UserDeckInfo deck = currentDeck();
    table->setGrayOut(deck.cards[selectedPosition_], 0);
    table->setUsingOnUnit(deck);
    for (const UserCardInfo& unit : table->getUnits())
        if (UnitLocalDB::getInitialStatus(unit.card_id).isItemCard) table->setGrayOutAll(unit.id);
}

void DeckEditScene::moveToUnitSelect() {
    kFrame.showTitle(this, HeaderView::kTeamUnit);
    removeChild(std::exchange(deckView_, nullptr));
    isSliding_ = false;
}

void DeckEditScene::selectUnit(UnitTableLayer::Item* item) {
    const Ref<UnitIcon> icon = item->getIcon();
    if (isSliding_ || isPopupOpen() || unitTable_->isSliding() || icon->isGrayOut()) return;
    UnitDetailLayer* const detail = openUnitDetail(icon->getCard().id, true);
    if (!detail) return;
    detail->setDecideButtonCallback([this, icon] { decideChangeCards(icon->getCard().id); });
    detail->setFavoriteButtonCallback([this, icon] { pushFavoriteButton(icon.get()); });
}

// A placement that is refused stays in the local deck until the decks are loaded again.
void DeckEditScene::decideChangeCards(std::uint64_t userCardId) {
    std::vector<UserDeckInfo> decks = UserDeckData::getInstance()->copyDeckDataAll();
    auto& cards = decks.at(static_cast<std::size_t>(currentDeckIndex_)).cards;
    std::ranges::replace(cards, userCardId, std::uint64_t{cards[selectedPosition_]});
    cards[selectedPosition_] = userCardId;
    UserDeckData::getInstance()->replaceDecks(std::move(decks));
    saveEditedDecks();
    SoundManager::playSystemUnitSetSE();
}

void DeckEditScene::slideOutUnitTable() {
    isSliding_ = true;
    createDeckOverview();
    closeUnitAboutPopup();
    if (unitTable_->m_sortSetupper) unitTable_->m_sortSetupper->remove();
    UIAnimation::slidIn(deckView_, UIAnimation::kLeft);
    UIAnimation::slidOut(unitTable_, screen::call([this] { returnDeckOverview(); }), UIAnimation::kRight);
}

void DeckEditScene::returnDeckOverview() {
    kFrame.showTitle(this, HeaderView::kTeamOrganization);
    removeChild(std::exchange(unitTable_, nullptr));
    isSliding_ = false;
}
