// The random number generator of the battle. Resumed battles and battles in a room rely on the same numbers
// in the same order. Never generate two numbers in one expression, because C++ doesn't define which of them
// is generated first.
#pragma once

#include <cstdint>

namespace Battle {

void setRandomSeed(std::uint64_t seed);
std::uint64_t getRandomSeed();

// Returns an integer in the range [lowest, highest]. Always advances the generator by one step.
int getRandom(int lowest, int highest);
// Return true with the given probability. If the result is certain, the generator isn't advanced.
bool probabilityRandomCheckPercent(int percent);
bool probabilityRandomCheckPermil(int permil);

}  // namespace Battle
