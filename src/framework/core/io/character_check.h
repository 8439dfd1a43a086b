// Tells whether a text uses only characters of chosen tables: whether a name that the player typed can be
// drawn. The built-in tables are in settings/character_tables.h.
// Offered by the library; this game does not call it.
#pragma once

#include <string>
#include <unordered_set>
#include <vector>

namespace tamselBase::m17n {

// Number of a table: 0 to 5 built in, 6 the user's own.
using char_table = int;
constexpr char_table kUserCharTable = 6;

int enableModule();
// Table 6 becomes a copy of the set.
int setUserCharaDataTable(const std::unordered_set<char32_t>& characters);
// False for an empty text, no table, an unknown table and a text that is no UTF-8.
bool isRangeInCharTables(const std::string& text, const std::vector<char_table>& tables);

}  // namespace tamselBase::m17n
