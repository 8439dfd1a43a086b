// The orders in which a table shows its units: how each compares, what it is called, and the value that it
// shows under the icons. The player's choice is stored, and holds for all tables.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/data/unit_records.h"
#include "client/storage/unit_sort_type.h"

namespace UnitSort {

inline bool isOrder(int type) {
    return type >= kCardId && type < kUnsorted;
}

// Units that are equal in the order stand by their cards.
void sort(std::vector<UserCardInfo>& units, kUnitSortType type);
// In the player's language.
std::string nameOf(kUnitSortType type);
// Nothing for an order that shows none.
std::optional<int> shownValueOf(const UserCardInfo& unit, kUnitSortType type);

}  // namespace UnitSort
