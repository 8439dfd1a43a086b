// What hints at a unit's rarity before the unit shows: the gate, the lightning, the ring and the soul.
#pragma once

#include <string>

// By chance, with one step of the battle's generator; 0 without a step for a rarity outside 1 to 5.
int getGahaIntroType(int rarity);    // 0 bronze, 1 silver, 2 gold
int getGahaCanceUpType(int rarity);  // 0 no lightning, up to 3

namespace rarity_hint {

inline constexpr int kBronzeGate = 0, kGoldenGate = 2;

// Pictures.
const char* gate(int introType);
std::string ring(int rarity);
std::string soul(int rarity);  // unseen for 0

}  // namespace rarity_hint
