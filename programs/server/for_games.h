// How ./play gets its server: the first game starts one, the others find it, and it ends with the last of
// them. Locks on files in the state's folder tell who is there, so a game that is killed counts as gone.
#pragma once

#include "server/options.h"

namespace server {

// Sees to it that a server runs, then turns this process into options.game. Returns only by throwing
// std::runtime_error, with a sentence for the player. While the process has no second thread.
[[noreturn]] void startGame(const Options& options);

}  // namespace server
