// The one generator behind every chance of a battle. Resuming and playing together rely on the same draws in
// the same order, so never put two draws into one expression: C++ leaves their order open.
#pragma once

#include <cstdint>

namespace Battle {

void setRandomSeed(std::uint64_t seed);
std::uint64_t getRandomSeed();

// From `lowest` to `highest`, both included. Always one step.
int getRandom(int lowest, int highest);
// What is certain or impossible takes no step.
bool probabilityRandomCheckPercent(int percent);
bool probabilityRandomCheckPermil(int permil);

}  // namespace Battle
