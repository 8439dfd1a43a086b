// Two ways of doing the same work: the house's own, and the bare library or loop that bounds it. They take
// turns, so that a busy machine slows both alike, and their medians are compared.
//
//     void rows(benchmark::State& state) {
//         bench::Comparison rows(state, 1.2);
//         for (auto _ : state) rows.turn([&] { readThroughLayer(); }, [&] { readWithSqlite(); });
//     }
//     BENCHMARK(rows)->Iterations(500)->UseManualTime();
//
// What stands in the loop beside the turn is not measured. README.md has the limits and the last figures.
#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <vector>

namespace bench {

using Clock = std::chrono::steady_clock;

inline double secondsSince(Clock::time_point begin) {
    return std::chrono::duration<double>(Clock::now() - begin).count();
}

double secondsOf(auto&& work) {
    const Clock::time_point begin = Clock::now();
    work();
    return secondsSince(begin);
}

// Of numbers, or of one part of each value. There must be some.
template <class Value, class Part = std::identity>
double median(std::vector<Value> values, Part part = {}) {
    const auto middle = values.begin() + static_cast<std::ptrdiff_t>(values.size() / 2);
    std::ranges::nth_element(values, middle, {}, part);
    return std::invoke(part, *middle);
}

class Comparison {
public:
    // `limit`: what the ratio should not pass; 0 when the bare work is only there for orientation.
    explicit Comparison(benchmark::State& state, double limit = 0) : state_(state), limit_(limit) {}
    ~Comparison() {
        if (own_.empty()) return;
        state_.counters["own"] = median(own_);  // seconds, as are the others
        state_.counters["bare"] = median(bare_);
        state_.counters["ratio"] = median(own_) / median(bare_);
        if (limit_ > 0) state_.counters["limit"] = limit_;
    }
    Comparison(const Comparison&) = delete;
    Comparison& operator=(const Comparison&) = delete;

    template <class Own, class Bare>
    void turn(Own&& own, Bare&& bare) {
        // Who comes first finds other caches: take turns there, too.
        const bool ownFirst = own_.size() % 2 == 0;
        if (ownFirst) own_.push_back(secondsOf(own));
        bare_.push_back(secondsOf(bare));
        if (!ownFirst) own_.push_back(secondsOf(own));
        state_.SetIterationTime(own_.back());
    }

private:
    benchmark::State& state_;
    const double limit_;
    std::vector<double> own_, bare_;
};

// A benchmark that measures failures would look fast.
inline void require(bool good, const char* what) {
    if (good) return;
    std::fprintf(stderr, "%s failed\n", what);
    std::exit(1);
}

}  // namespace bench
