#include "client/data/unit_local_db.h"

#include <algorithm>
#include <vector>

#include "client/data/master_folder.h"
#include "framework/core/util/time_helper.h"

namespace {

struct UnitMasters {
    bool isRead = false;
    std::map<std::uint64_t, MasterCardInfo> cards;
    std::map<int, rules::LevelTable> levelTables;  // keyed by level category
    std::vector<_UnitCompositionEventInfo> events;
};
UnitMasters masters;

// If an ID is repeated, only the first card is kept.
void addCard(JSON::Value json, bool isItemCard) {
    MasterCardInfo card;
    GameStruct::createMasterCardInfo(json, card);
    card.isItemCard = isItemCard;
    masters.cards.try_emplace(card.id, card);
}

void addLevels(JSON::Value levels) {
    for (const JSON::Value level : JSON::elements(levels)) {
        rules::LevelTable& table = masters.levelTables[JSON::getInteger32(level, "level_category")];
        table.caps.push_back(JSON::getInteger32(level, "max_exp"));
    }
}

void addEvents(JSON::Value events) {
    for (const JSON::Value event : JSON::elements(events))
        masters.events.push_back({.id = JSON::getId(event, "id"),
                                  .start_at = JSON::getInteger32(event, "start_at"),
                                  .end_at = JSON::getInteger32(event, "end_at"),
                                  .text = JSON::getString(event, "text"),
                                  .text_color = JSON::getString(event, "text_color")});
}

template <typename Key, typename Record>
const Record& findOrEmpty(const std::map<Key, Record>& records, Key key) {
    static const Record empty;
    const auto found = records.find(key);
    return found == records.end() ? empty : found->second;
}

}  // namespace

void UnitLocalDB::UnitMasterInitialize() {
    if (masters.isRead) return;
    masters = {};
    readMasterData("/container/master_item_card/", [](JSON::Value card) { addCard(card, true); });
    readMasterContainers("/container/master_card_data/", [](JSON::Value card) { addCard(card, false); });
    readMasterData("/container/master_card_level/", addLevels);
    readMasterData("/container/master_composition_event/", addEvents);
    masters.isRead = true;
}

void UnitLocalDB::setInitializeFlag(bool isRead) {
    masters.isRead = isRead;
}

void UnitLocalDB::TutorialSmashPracticeUnitMasterInitialize() {
    masters = {};
    if (const JSON::Document card = JSON::parseFile("card_110212.json")) addCard(card, false);
}

const std::map<std::uint64_t, MasterCardInfo>& UnitLocalDB::getCardsMaster() {
    return masters.cards;
}

const MasterCardInfo& UnitLocalDB::getInitialStatus(std::uint64_t cardId) {
    return findOrEmpty(masters.cards, cardId);
}

const rules::LevelTable& UnitLocalDB::getLevelTable(int levelCategory) {
    return findOrEmpty(masters.levelTables, levelCategory);
}

int UnitLocalDB::getUnitMaxExp(int levelCategory, int level) {
    return getLevelTable(levelCategory).cap(level);
}

int UnitLocalDB::getUnitMaxExpRelative(int levelCategory, int level) {
    return getLevelTable(levelCategory).span(level);
}

int UnitLocalDB::getCompositionEventNums() {
    return static_cast<int>(masters.events.size());
}

_UnitCompositionEventInfo UnitLocalDB::getCompositionEventInfo() {
    const long now = tamselBase::util::QVTimeHelper::time();
    for (const _UnitCompositionEventInfo& event : masters.events)
        if (event.start_at <= now && now <= event.end_at) return event;
    return {};
}

rules::Unit unitForRules(const UserCardInfo& unit) {
    const MasterCardInfo& card = UnitLocalDB::getInitialStatus(unit.card_id);
    return {.level = unit.level,
            .luck = unit.luck_with_bonus,
            .number = card.number,
            .rarity = card.rarity,
            .element = card.element,
            .levelCategory = card.level_category,
            .luckCapacity = card.luck_capacity,
            .disposalBasePrice = card.disposal_base_price,
            .isItemCard = card.isItemCard,
            .increaseExp = card.increase_exp,
            .disposalPrice = card.disposal_price};
}

bool hasRareUnit(std::span<const UserCardInfo> units) {
    return std::ranges::any_of(units, [](const UserCardInfo& unit) {
        return UnitLocalDB::getInitialStatus(unit.card_id).rarity >= rules::kRareRarity;
    });
}
