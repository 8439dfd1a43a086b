// The sort orders for unit tables, with their names and the values shown below the icons. The player's choice
// is stored and applies to all tables.
#pragma once

#include <string>
#include <vector>

#include "client/data/unit_records.h"
#include "client/storage/unit_sort_type.h"

class ZQLabelTTF;

namespace UnitSort {

// Ties are sorted by card id.
void sort(std::vector<UserCardInfo>& units, kUnitSortType type);
// Returns the name of the sort order in the player's language.
std::string nameOf(kUnitSortType type);

// A function that writes a unit's sort value into a label. Null for orders that show no value.
using LabelWriter = void (*)(ZQLabelTTF*, const UserCardInfo&);
LabelWriter labelWriterOf(kUnitSortType type);

}  // namespace UnitSort
