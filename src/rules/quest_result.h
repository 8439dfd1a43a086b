// What a won quest pays. The result pages count these numbers up, and the server stores them.
#pragma once

#include <string_view>

namespace rules {

// Few actions, enemies pushed off and the hardest blow.
struct QuestScore {
    // The quest's.
    struct Terms {
        int scoringActions = 0;  // each one that is spared scores
        int pointsPerAction = 0, pointsPerFall = 0;
    };
    struct Tallies {
        int actions = 0;
        int enemiesFallen = 0, alliesFallen = 0;
        int maxDamage = 0;
    };

    QuestScore(const Terms& terms, const Tallies& tallies);
    int total() const;

    int forActions, forFalls, forDamage;
};

// 1.5 for "SS" down to 1 for "C", and for any other text.
float getGradeCoinBonusValue(std::string_view grade);
int coinsWithGrade(int coins, std::string_view grade);

// The most valuable unit gets it twice.
int unitExpGain(int unitExp, bool isMvp);

}  // namespace rules
