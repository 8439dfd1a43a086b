// Functions for fitting a player's name into a name plate. `cutString` counts single-byte characters as one
// column wide, and all others as two columns wide.
//
// Part of the library, but not used by this game.
#pragma once

#include <string>
#include <string_view>

namespace Battle {

std::string cutString(std::string_view text, int maxWidth);
int countString(std::string_view text);
constexpr bool is2byte(unsigned char lead) {
    return lead >= 0xC0 && lead <= 0xDF;
}

}  // namespace Battle
