// Judges a run from the monkey's glances: whether it gets on, and whether the game gives back what it takes.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "observation.h"

namespace monkey {

class ProgressMonitor {
public:
    // In moves without another scene or another board. From the first on, the monkey tries in earnest and the
    // server behaves.
    static constexpr int kMovesUntilStuck = 60, kMaxMovesInPlace = 700;

    // What is wrong; empty when all is well.
    std::string judge(const Observation& observation);
    // The game is a new process.
    void forgetSizes() { objects_.clear(), bytes_.clear(); }

    bool isStuck() const { return movesInPlace_ >= kMovesUntilStuck; }
    // How often each was entered.
    const std::map<std::string, int>& visits() const { return visits_; }
    // Objects and bytes over the homecomings of this process.
    std::string sizes() const;

private:
    std::string judgeSizes(const Observation::Facts& facts);

    std::map<std::string, int> visits_;
    std::string scene_, board_;
    int movesInPlace_ = 0, movesAwayFromHome_ = 0;
    std::vector<std::size_t> objects_, bytes_;  // at each homecoming
};

}  // namespace monkey
