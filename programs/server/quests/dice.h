// What the server rolls for one battle. The challenge's id is the seed, so a battle can be made again from
// its row, and a test meets the same battle in every run.
#pragma once

#include <cstdint>
#include <random>

namespace server::quests {

class Dice {
public:
    explicit Dice(std::int64_t seed) : generator_(std::uint64_t(seed)) {}

    // From 0 to `count` - 1.
    std::int64_t below(std::int64_t count) { return std::int64_t(generator_() % std::uint64_t(count)); }
    bool hits(std::int64_t perMille) { return below(1000) < perMille; }

private:
    std::mt19937_64 generator_;
};

}  // namespace server::quests
