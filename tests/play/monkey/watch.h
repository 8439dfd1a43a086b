// Judges a run from the monkey's glances: whether it gets on, and whether the game gives back what it takes.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "glance.h"

namespace monkey {

class Watch {
public:
    // In moves without another scene or another board. From the first on, the monkey tries in earnest and the
    // server behaves.
    static constexpr int kLongStay = 60, kLongestStay = 700;

    // What is wrong; empty when all is well.
    std::string judge(const Glance& glance);
    // The game is a new process.
    void forgetSizes() { objects_.clear(), bytes_.clear(); }

    bool staysLong() const { return stay_ >= kLongStay; }
    // How often each was entered.
    const std::map<std::string, int>& visits() const { return visits_; }
    // Objects and bytes over the homecomings of this process.
    std::string sizes() const;

private:
    std::string judgeSizes(const Glance::Facts& facts);

    std::map<std::string, int> visits_;
    std::string scene_, board_;
    int stay_ = 0, awayFromHome_ = 0;
    std::vector<std::size_t> objects_, bytes_;  // at each homecoming
};

}  // namespace monkey
