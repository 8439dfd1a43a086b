#include "framework/core/io/character_check.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "framework/core/settings/character_tables.h"

namespace tamselBase::m17n {

namespace {

std::optional<std::unordered_set<char32_t>> userTable;

bool isRegistered(char_table table) {
    if (table == kUserCharTable) return userTable.has_value();
    return table >= 0 && static_cast<std::size_t>(table) < settings::kCharacterTables.size();
}

bool containsCharacter(char_table table, char32_t character) {
    if (table == kUserCharTable) return userTable->contains(character);
    const auto ranges = settings::kCharacterTables[static_cast<std::size_t>(table)];
    return std::any_of(ranges.begin(), ranges.end(), [character](const settings::CharacterRange& range) {
        return character >= range.first && character <= range.last;
    });
}

// Removes and returns the first character of the text. Returns nullopt if the text isn't valid UTF-8.
std::optional<char32_t> popCharacter(std::string_view& text) {
    const auto lead = static_cast<unsigned char>(text[0]);
    const std::size_t length = lead < 0x80 ? 1 : lead < 0xC2 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    if (length == 0 || lead > 0xF4 || text.size() < length) return std::nullopt;
    char32_t character = length == 1 ? lead : lead & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        const auto next = static_cast<unsigned char>(text[i]);
        if ((next & 0xC0) != 0x80) return std::nullopt;
        character = character << 6 | (next & 0x3F);
    }
    constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = character >= 0xD800 && character <= 0xDFFF;
    if (character < kSmallest[length] || character > 0x10FFFF || surrogate) return std::nullopt;
    text.remove_prefix(length);
    return character;
}

}  // namespace

int enableModule() {
    return 1;
}

int setUserCharaDataTable(const std::unordered_set<char32_t>& characters) {
    userTable = characters;
    return 0;
}

bool isRangeInCharTables(const std::string& text, const std::vector<char_table>& tables) {
    if (text.empty() || tables.empty() || !std::all_of(tables.begin(), tables.end(), isRegistered))
        return false;
    for (std::string_view left = text; !left.empty();) {
        const auto character = popCharacter(left);
        if (!character || std::none_of(tables.begin(), tables.end(), [&](char_table table) {
                return containsCharacter(table, *character);
            })) {
            return false;
        }
    }
    return true;
}

}  // namespace tamselBase::m17n
