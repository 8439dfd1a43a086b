// What can be done with owned units: feeding them to another (build-up), selling them, evolving them. The
// game shows the outcome beforehand and the server applies it, both from here.
#pragma once

#include <cstdint>
#include <functional>
#include <span>

namespace rules {

inline constexpr int kMaxBuildUpMaterials = 5;
inline constexpr int kMaxUnitsPerSale = 10;
// From here on the player is warned before a unit is given away.
inline constexpr int kRareRarity = 3;

// As much of a unit and its card as these rules look at. One copy, also of a stack of item cards.
struct Unit {
    int level = 0;
    int luck = 0;  // with the bonus

    std::int64_t number = 0;  // shared by the cards of one line
    int rarity = 0;
    int element = 0;
    int levelCategory = 0;
    int luckCapacity = 0;
    int disposalBasePrice = 0;

    // An item card gives and fetches fixed amounts.
    bool isItemCard = false;
    int increaseExp = 0;
    int disposalPrice = 0;
};

// ---- Luck, which players know as bond

inline constexpr int kMaxLuck = 99;

// What comes on top once a unit has as much as its card can hold. The game shows it as a badge.
constexpr int luckBonus(int rarity) {
    return 3 * rarity;
}

// ---- Build-up. The level that follows is LevelTable::levelReached.

// A material of an unknown level category or rarity gives nothing.
int buildUpExp(const Unit& main, std::span<const Unit> materials);
int luckAfterBuildUp(const Unit& main, std::span<const Unit> materials);
int buildUpCoins(const Unit& main, std::span<const Unit> materials);

// ---- Sale

int saleCoins(std::span<const Unit> units);

// ---- Evolution. It costs items, no coins.

// One of a card's five slots.
struct EvolutionNeed {
    std::uint64_t itemId = 0;  // 0: the slot is empty
    int quantity = 0;
};

// owned tells how many of an item the player has. An item that stands in two slots is needed for both.
bool hasEvolutionItems(std::span<const EvolutionNeed> needs, const std::function<int(std::uint64_t)>& owned);

}  // namespace rules
