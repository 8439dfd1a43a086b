// A check that the game and the server agree on the player's data. They may differ for a while, for example
// during a request, but a lasting difference means that the game shows stale data.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "world.h"

namespace monkey {

class ServerComparison {
public:
    // Returns the differences that have lasted for several moves. Each difference is returned only once. Call
    // this after a move, and only while the server works normally.
    std::vector<std::string> judge(World& world);

private:
    std::map<std::string, int> ages_;  // number of moves that each difference has lasted
};

}  // namespace monkey
