#include "rules/quest_result.h"

#include <cstdint>

#include "rules/saturate.h"

namespace rules {

namespace {

constexpr int kDamagePerPoint = 10;

// Returns an integer percentage, because a float factor could lose a coin to rounding.
int coinPercentOf(std::string_view grade) {
    return grade == "SS" ? 150 : grade == "S" ? 130 : grade == "A" ? 120 : grade == "B" ? 110 : 100;
}

std::int64_t positiveDifference(std::int64_t ahead, std::int64_t behind) {
    return std::max<std::int64_t>(ahead - behind, 0);
}

}  // namespace

QuestScore::QuestScore(const Terms& terms, const Tallies& tallies)
    : forActions(saturate(terms.pointsPerAction * positiveDifference(terms.scoringActions, tallies.actions))),
      forFalls(
          saturate(terms.pointsPerFall * positiveDifference(tallies.enemiesFallen, tallies.alliesFallen))),
      forDamage(tallies.maxDamage / kDamagePerPoint) {}

int QuestScore::total() const {
    return saturate(std::int64_t{forActions} + forFalls + forDamage);
}

float getGradeCoinBonusValue(std::string_view grade) {
    return static_cast<float>(coinPercentOf(grade)) / 100;
}

int coinsWithGrade(int coins, std::string_view grade) {
    return saturate(std::int64_t{coins} * coinPercentOf(grade) / 100);
}

int unitExpGain(int unitExp, bool isMvp) {
    return saturate(std::int64_t{unitExp} * (isMvp ? 2 : 1));
}

}  // namespace rules
