// The orders in which a table shows its units: how each compares, what it is called, and the value that it
// shows under the icons. The player's choice is stored, and holds for all tables.
#pragma once

#include <string>
#include <vector>

#include "client/data/unit_records.h"
#include "client/storage/unit_sort_type.h"

class ZQLabelTTF;

namespace UnitSort {

// Units that are equal in the order stand by their cards.
void sort(std::vector<UserCardInfo>& units, kUnitSortType type);
// In the player's language.
std::string nameOf(kUnitSortType type);

// Puts the value that is sorted by into a label. Null for an order that shows none.
using LabelWriter = void (*)(ZQLabelTTF*, const UserCardInfo&);
LabelWriter labelWriterOf(kUnitSortType type);

}  // namespace UnitSort
