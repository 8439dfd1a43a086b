// The visual hints at a unit's rarity before the unit appears: the gate, the lightning, the ring and the
// soul.
#pragma once

#include <string>

// These functions return a random type, using one number from the battle's random generator. If the rarity is
// not between 1 and 5, they return 0 and use no number.
int getGahaIntroType(int rarity);    // 0 bronze, 1 silver, 2 gold
int getGahaCanceUpType(int rarity);  // 0 (no lightning) to 3

namespace rarity_hint {

inline constexpr int kBronzeGate = 0, kGoldenGate = 2;

// These functions return the names of pictures.
const char* gate(int introType);
std::string ring(int rarity);
std::string soul(int rarity);  // an invisible picture if `rarity` is 0

}  // namespace rarity_hint
