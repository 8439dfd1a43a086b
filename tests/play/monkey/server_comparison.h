// Holds what the game believes of its player against what the server would tell it now. The two may differ
// while something is under way; what goes on differing is a lie that the player reads.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "world.h"

namespace monkey {

class ServerComparison {
public:
    // After a move, while the server is well. Each lie is told once, when it has lasted.
    std::vector<std::string> judge(World& world);

private:
    std::map<std::string, int> ages_;  // in moves
};

}  // namespace monkey
