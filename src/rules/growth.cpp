#include "rules/growth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

#include "rules/saturate.h"

int CalcUnitGrowthParameter(int initialValue, int maxValue, int firstLevel, int level, int maxLevel,
                            int growthKind) {
    constexpr std::array kExponents{0.5, 0.75, 1.0, 1.5, 2.0};
    if (growthKind < 1 || growthKind > std::ssize(kExponents)) return 0;
    // Below the first level, the progress is negative, and std::pow could return NaN.
    const double progress = std::max(0.0f, calcGrowthProgress(firstLevel, level, maxLevel));
    const double range = static_cast<double>(maxValue) - initialValue;
    return rules::saturate(initialValue + range * std::pow(progress, kExponents[growthKind - 1]));
}

float calcGrowthProgress(int from, int value, int to) {
    if (to == from) return 1.0f;
    return static_cast<float>(std::int64_t{value} - from) / static_cast<float>(std::int64_t{to} - from);
}

namespace rules {

int LevelTable::cap(int level) const {
    return has(level) ? caps[level - 1] : 0;
}

int LevelTable::span(int level) const {
    return has(level) ? saturate(std::int64_t{cap(level)} - cap(level - 1)) : 0;
}

int LevelTable::levelReached(int level, int totalExp, int maxLevel) const {
    while (level < maxLevel && cap(level) < totalExp) ++level;
    return level;
}

int LevelTable::expToNextLevel(int level, int totalExp) const {
    return std::max(0, saturate(std::int64_t{cap(level)} - totalExp + 1));
}

RankTable::Rank RankTable::at(int rank) const {
    return has(rank) ? ranks[rank - 1] : Rank{};
}

int RankTable::rankOf(int totalExp) const {
    int rank = 1;
    while (rank < highestRank() && at(rank).maxExp < totalExp) ++rank;
    return rank;
}

int RankTable::nextRankExp(int rank) const {
    return has(rank) ? saturate(std::int64_t{at(rank).maxExp} + 1) : kNoSuchRank;
}

int RankTable::width(int rank) const {
    if (!has(rank)) return kNoSuchRank;
    return rank == 1 ? nextRankExp(1) : saturate(std::int64_t{at(rank).maxExp} - at(rank - 1).maxExp);
}

}  // namespace rules
