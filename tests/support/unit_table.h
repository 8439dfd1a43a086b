// A table of units like the one on the unit screens, for the gallery and a benchmark.
#pragma once

#include <vector>

#include "app/units/unit_icon.h"
#include "app/views/list_view.h"
#include "app/widgets/screen.h"
#include "client/data/unit_local_db.h"

namespace support {

// Returns `count` units with IDs starting at 1, cycling through all cards.
inline std::vector<UserCardInfo> manyUnits(std::size_t count) {
    std::vector<UserCardInfo> units;
    while (units.size() < count && !UnitLocalDB::getCardsMaster().empty())
        for (const auto& [cardId, card] : UnitLocalDB::getCardsMaster()) {
            const int index = static_cast<int>(units.size());
            units.push_back({.id = units.size() + 1,
                             .quantity = 1,
                             .card_id = cardId,
                             .luck_with_bonus = index % 3 == 0 ? index : 0,
                             .level = 1 + index * 7 % card.max_level,
                             .favorite = index % 4 == 0});
        }
    units.resize(count);
    return units;
}

inline engine::Node* unitCell(const UserCardInfo& unit) {
    engine::Node* const cell = engine::Node::create();
    cell->setContentSize({50, 50});
    screen::add(cell, UnitIconFactory::createIcon(unit), {.at = screen::middleOf(cell)});
    screen::add(cell, UnitIconFactory::createLevelFrame(unit.level, unit.card_id), {.at = {25, -5}});
    return cell;
}

inline QVListView* unitTable(const std::vector<UserCardInfo>& units) {
    QVListView* const list = QVListView::create({0, 520}, {320, 470});  // between the header and the footer
    list->setMaxColumn(5);
    list->setItemIntervalH(10);
    list->setItemIntervalV(28);
    list->setMargin(38, 15, 70, 0);
    for (const UserCardInfo& unit : units) list->addItem(unitCell(unit));
    list->buildListView();
    return list;
}

}  // namespace support
