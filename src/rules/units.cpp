#include "rules/units.h"

#include <algorithm>
#include <array>

#include "rules/saturate.h"

namespace rules {
namespace {

struct CategoryExp {
    int levelCategory;
    int expPerLevel;  // for materials with one star
};
constexpr std::array<CategoryExp, 6> kCategoryExp{
    {{100, 140}, {150, 160}, {200, 180}, {300, 200}, {400, 220}, {500, 240}}};
constexpr std::array kRarityFactors{1, 2, 4, 6, 8, 10};
constexpr double kSameElementFactor = 1.5;

constexpr double kCoinsPerLuck = 1000;
constexpr double kCoinsPerLevelAndMaterial = 100;
constexpr double kSaleBonusPerLevel = 0.02;

double materialExp(const Unit& material) {
    if (material.isItemCard) return material.increaseExp;
    const auto category =
        std::ranges::find(kCategoryExp, material.levelCategory, &CategoryExp::levelCategory);
    if (category == kCategoryExp.end() || material.rarity < 1 || material.rarity > std::ssize(kRarityFactors))
        return 0;
    return static_cast<double>(material.level) * category->expPerLevel * kRarityFactors[material.rarity - 1];
}

int salePrice(const Unit& unit) {
    if (unit.isItemCard) return unit.disposalPrice;
    return saturate(unit.disposalBasePrice * (1 + kSaleBonusPerLevel * unit.level));
}

}  // namespace

int buildUpExp(const Unit& main, std::span<const Unit> materials) {
    int sum = 0;
    for (const Unit& material : materials)
        sum = saturate(sum +
                       (material.element == main.element ? kSameElementFactor : 1.0) * materialExp(material));
    return sum;
}

int luckAfterBuildUp(const Unit& main, std::span<const Unit> materials) {
    std::int64_t luck = main.luck;
    for (const Unit& material : materials)
        if (material.number == main.number) luck += material.luck;
    return std::min(saturate(luck), main.luckCapacity);
}

int buildUpCoins(const Unit& main, std::span<const Unit> materials) {
    if (materials.empty()) return 0;
    double coins = kCoinsPerLuck * main.luck;
    for (const Unit& material : materials)
        coins += kCoinsPerLuck * material.luck + kCoinsPerLevelAndMaterial * main.level;
    return saturate(coins);
}

int saleCoins(std::span<const Unit> units) {
    std::int64_t coins = 0;
    for (const Unit& unit : units) coins += salePrice(unit);
    return saturate(coins);
}

bool hasEvolutionItems(std::span<const EvolutionNeed> needs, const std::function<int(std::uint64_t)>& owned) {
    return std::ranges::all_of(needs, [&](const EvolutionNeed& need) {
        if (need.itemId == 0) return true;
        std::int64_t needed = 0;
        for (const EvolutionNeed& slot : needs)
            if (slot.itemId == need.itemId) needed += slot.quantity;
        return owned(need.itemId) >= needed;
    });
}

}  // namespace rules
