// The random number generator for a battle. It is seeded with the challenge's ID, so that the battle can be
// recreated from its row, and a test gets the same battle in every run.
#pragma once

#include <cstdint>
#include <random>

namespace server::quests {

class Dice {
public:
    explicit Dice(std::int64_t seed) : generator_(std::uint64_t(seed)) {}

    // Returns a random number from 0 to `count` - 1.
    std::int64_t below(std::int64_t count) { return std::int64_t(generator_() % std::uint64_t(count)); }
    bool hits(std::int64_t perMille) { return below(1000) < perMille; }

private:
    std::mt19937_64 generator_;
};

}  // namespace server::quests
