// The source of all random numbers of a run. A seed has to give the same run on every machine, so this class
// doesn't use the distributions of the standard library, which differ between implementations.
#pragma once

#include <cstddef>
#include <iterator>
#include <random>

namespace monkey {

class Dice {
public:
    explicit Dice(int seed) : generator_(unsigned(seed)) {}

    bool hits(double share) { return roll() < share; }
    int below(int count) { return int(roll() * count); }
    float between(float least, float most) { return least + float(roll()) * (most - least); }
    const auto& oneOf(const auto& all) { return all[std::size_t(below(int(std::size(all))))]; }
    // Returns a random element. An element is more likely to be chosen if `weightOf` returns a higher weight
    // for it.
    template <class All, class Weigh>
    const auto& oneOf(const All& all, Weigh weightOf) {
        double whole = 0;
        for (const auto& one : all) whole += weightOf(one);
        double left = roll() * whole;
        auto one = std::begin(all);
        while (std::next(one) != std::end(all) && (left -= weightOf(*one)) >= 0) ++one;
        return *one;
    }

private:
    // Returns a random number in the range [0, 1).
    double roll() { return double(generator_()) / 0x1p32; }

    std::mt19937 generator_;
};

}  // namespace monkey
