// What a won quest pays. The result pages count these numbers up, and the server stores them.
#pragma once

#include <string_view>

namespace rules {

// 1.5 for "SS" down to 1 for "C", and for any other text.
float gradeCoinFactor(std::string_view grade);
int coinsWithGrade(int coins, std::string_view grade);

// The most valuable unit gets it twice.
int unitExpGain(int unitExp, bool isMvp);

}  // namespace rules
