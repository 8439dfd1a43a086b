// The built-in character tables 0 to 5. The functions in io/character_check.h use them to validate text typed
// by the player.
// Part of the library, but not used by this game.
#pragma once

#include <array>
#include <span>

namespace tamselBase::settings {

struct CharacterRange {
    char32_t first, last;
};

inline constexpr CharacterRange kBasicLatin[] = {{U' ', U'~'}};
inline constexpr CharacterRange kSymbols[] = {{0x3000, 0x3003}, {0x3005, 0x3020}, {0x2010, 0x2027},
                                              {0x2030, 0x203B}, {0x2190, 0x21FF}, {0x2200, 0x22FF},
                                              {0x2500, 0x257F}, {0x25A0, 0x266F}, {0xFF01, 0xFF0F},
                                              {0xFF1A, 0xFF20}, {0xFF3B, 0xFF40}, {0xFF5B, 0xFF5E}};
inline constexpr CharacterRange kKana[] = {{0x3041, 0x3096}, {0x3099, 0x30FF}, {0xFF61, 0xFF9F}};
inline constexpr CharacterRange kWideLatin[] = {{0xFF10, 0xFF19}, {0xFF21, 0xFF3A}, {0xFF41, 0xFF5A}};
inline constexpr CharacterRange kIdeographs[] = {{0x3005, 0x3007}, {0x4E00, 0x9FFF}, {0xF900, 0xFAFF}};
// Thai, and the accented Latin letters used in Vietnamese and Indonesian.
inline constexpr CharacterRange kSouthEastAsian[] = {{0x00A0, 0x024F}, {0x0300, 0x036F}, {0x0E01, 0x0E3A},
                                                     {0x0E3F, 0x0E5B}, {0x1E00, 0x1EFF}, {0x20AB, 0x20AB}};

inline constexpr std::array<std::span<const CharacterRange>, 6> kCharacterTables = {
    kBasicLatin, kSymbols, kKana, kWideLatin, kIdeographs, kSouthEastAsian};

}  // namespace tamselBase::settings
