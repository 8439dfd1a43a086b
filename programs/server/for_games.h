// Starts and ends the server for ./play. The first game client starts a server, which all clients share. The
// server ends after the last client has ended. To detect this, each client holds a shared lock on a file in
// the state folder. The system releases the lock even if the client is killed.
#pragma once

#include "server/options.h"

namespace server {

// Starts a server if none is running, then replaces this process with the program `options.game`. On failure,
// throws std::runtime_error with a message for the player. Call this while the process is single-threaded.
[[noreturn]] void startGame(const Options& options);

}  // namespace server
