// Fits a player's name into a plate. A character of one byte is 1 wide, any other 2.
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
