// The whole program: opens the phone and runs the game on it until it ends. The play-throughs' own builds of
// the game begin here too.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "game/orders.h"

namespace game {

// Ends the process with the game. Returns, with the exit status, only where no game was started.
int run(const std::vector<std::string>& arguments, std::span<const Order> moreOrders = {});

}  // namespace game
