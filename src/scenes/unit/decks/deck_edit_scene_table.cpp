// The unit table of the deck editor, which slides in when the player taps a position. The deck view is
// removed while the table is open, and rebuilt afterwards.
#include <algorithm>

#include "app/widgets/screen.h"
#include "app/widgets/ui_animation.h"
#include "client/data/unit_local_db.h"
#include "client/data/user_decks.h"
#include "scenes/unit/decks/deck_edit_scene.h"
#include "scenes/unit/table/unit_sort_setupper.h"

using namespace engine;

void DeckEditScene::createUnitTable() {
    unitTable = addUnitTable(this, bottomBar,
                             {.setFlags = {this, &DeckEditScene::grayOutUnits},
                              .tapped = {this, &DeckEditScene::selectUnit},
                              .held = {this, &DeckEditScene::selectUnit}},
                             kTableZ, kTableTag);
    isSliding = true;
    lockDeckPager(true);
    UIAnimation::slidIn(unitTable);
    UIAnimation::slidOut(deckView, screen::call([this] { moveToUnitSelect(); }));
}

// Greys out the units that can't be chosen. If the player chooses a unit that is already in the deck, the two
// units swap positions.
void DeckEditScene::grayOutUnits(UnitTableLayer* table) {
    const UserDeckInfo deck = currentDeck();
    table->setGrayOut(deck.cards[selectedPosition], 0);
    table->setUsingOnUnit(deck);
    for (const UserCardInfo& unit : table->getUnits())
        if (masterOf(unit).isItemCard) table->setGrayOutAll(unit.id);
}

void DeckEditScene::moveToUnitSelect() {
    kFrame.showTitle(this, HeaderView::kTeamUnit);
    removeChild(std::exchange(deckView, nullptr));
    isSliding = false;
}

void DeckEditScene::selectUnit(UnitTableLayer::Item* item) {
    const Ref<UnitIcon> icon = item->getIcon();
    if (isSliding || isPopupOpen() || unitTable->isSliding() || icon->isGrayOut()) return;
    UnitDetailLayer* const detail = openUnitDetail(icon->getCard().id, true);
    if (!detail) return;
    detail->setDecideButtonCallback([this, icon] { decideChangeCards(icon->getCard().id); });
    detail->setFavoriteButtonCallback([this, icon] { pushFavoriteButton(icon.get()); });
}

// If the server rejects the change, the local deck keeps it until the decks are reloaded.
void DeckEditScene::decideChangeCards(std::uint64_t userCardId) {
    std::vector<UserDeckInfo> decks = UserDeckData::getInstance()->copyDeckDataAll();
    auto& cards = decks.at(static_cast<std::size_t>(currentDeckIndex)).cards;
    std::ranges::replace(cards, userCardId, std::uint64_t{cards[selectedPosition]});
    cards[selectedPosition] = userCardId;
    UserDeckData::getInstance()->replaceDecks(std::move(decks));
    saveEditedDecks();
    SoundManager::playSystemUnitSetSE();
}

void DeckEditScene::slideOutUnitTable() {
    isSliding = true;
    createDeckOverview();
    closeUnitAboutPopup();
    if (unitTable->m_sortSetupper) unitTable->m_sortSetupper->remove();
    UIAnimation::slidIn(deckView, UIAnimation::kLeft);
    UIAnimation::slidOut(unitTable, screen::call([this] { returnDeckOverview(); }), UIAnimation::kRight);
}

void DeckEditScene::returnDeckOverview() {
    kFrame.showTitle(this, HeaderView::kTeamOrganization);
    removeChild(std::exchange(unitTable, nullptr));
    isSliding = false;
}
