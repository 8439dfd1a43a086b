// All the chance of one run.
#pragma once

#include <cstddef>
#include <iterator>
#include <random>
#include <vector>

namespace monkey {

class Dice {
public:
    explicit Dice(int seed) : generator_(unsigned(seed)) {}

    bool hits(double share) { return std::bernoulli_distribution(share)(generator_); }
    int below(int count) { return std::uniform_int_distribution(0, count - 1)(generator_); }
    float between(float least, float most) { return std::uniform_real_distribution(least, most)(generator_); }
    const auto& oneOf(const auto& all) { return all[std::size_t(below(int(std::size(all))))]; }
    // The heavier, the likelier.
    template <class All, class Weigh>
    const auto& oneOf(const All& all, Weigh weightOf) {
        std::vector<double> weights;
        for (const auto& one : all) weights.push_back(weightOf(one));
        return all[std::discrete_distribution<std::size_t>(weights.begin(), weights.end())(generator_)];
    }

private:
    std::mt19937 generator_;
};

}  // namespace monkey
