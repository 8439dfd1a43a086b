// How units and players grow: the experience that each level and rank takes, and a unit's values at a level.
// The game shows these numbers before the server has answered, so both reckon them here.
#pragma once

#include <vector>

// A unit's hit points, attack or reach at a level. Growth kinds 1 to 5 go from early to late bloomers; any
// other gives 0. Units start at firstLevel 1.
int CalcUnitGrowthParameter(int initialValue, int maxValue, int firstLevel, int level, int maxLevel,
                            int growthKind);
// How far the value has come on its way, 0 to 1; 1 when there is no way to go.
float calcGrowthProgress(int from, int value, int to);

namespace rules {

// The levels of one category of units. Experience is counted over all levels, and a total that equals a
// level's cap still belongs to that level.
struct LevelTable {
    std::vector<int> caps;  // of level 1, 2, ...

    int levels() const { return static_cast<int>(caps.size()); }
    bool has(int level) const { return level >= 1 && level <= levels(); }
    // Both are 0 for a level outside the table.
    int cap(int level) const;
    int span(int level) const;

    // Where a unit of this level stands with this total: never lower, and not raised beyond maxLevel.
    int levelReached(int level, int totalExp, int maxLevel) const;
    int expToNextLevel(int level, int totalExp) const;
};

// The player's ranks, from rank 1 on.
struct RankTable {
    struct Rank {
        int maxExp = 0;  // the last total that belongs to the rank
        int maxStamina = 0;
        int maxFellows = 0;
    };
    static constexpr int kNoSuchRank = -1;

    std::vector<Rank> ranks;

    int highestRank() const { return static_cast<int>(ranks.size()); }
    bool has(int rank) const { return rank >= 1 && rank <= highestRank(); }
    // All 0 for a rank outside the table.
    Rank at(int rank) const;
    // The rank that holds this total; the highest for more, 1 in an empty table.
    int rankOf(int totalExp) const;
    // The total at which the next rank starts, and how much of it is gathered within this rank; or
    // kNoSuchRank.
    int nextRankExp(int rank) const;
    int width(int rank) const;
};

}  // namespace rules
