// A monitor that checks whether a run makes progress and whether the game leaks memory.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "observation.h"

namespace monkey {

class ProgressMonitor {
public:
    // Numbers of moves without a change of the scene or the board. After kMovesUntilStuck, the monkey stops
    // causing faults and only tries to leave the scene. After kMaxMovesInPlace, the run fails.
    static constexpr int kMovesUntilStuck = 60, kMaxMovesInPlace = 700;

    // Returns a description of the problem, or an empty string if there is none.
    std::string judge(const Observation& observation);
    // Call this after restarting the game, because the memory sizes of two processes can't be compared.
    void forgetSizes() { objects_.clear(), bytes_.clear(); }

    bool isStuck() const { return movesInPlace_ >= kMovesUntilStuck; }
    // Returns the number of times that each scene was entered.
    const std::map<std::string, int>& visits() const { return visits_; }
    // Returns a report of the memory used since the last start of the game. The visits to the home screen are
    // divided into stretches, and the report lists the lowest number of objects and bytes in each stretch.
    std::string sizes() const;

private:
    std::string judgeSizes(const Observation::Facts& facts);

    std::map<std::string, int> visits_;
    std::string scene_, board_;
    int movesInPlace_ = 0, movesAwayFromHome_ = 0;
    std::vector<std::size_t> objects_, bytes_;  // sizes at each visit to the home screen
};

}  // namespace monkey
