// Everything that the game talks to. --help tells the options, README.md beside this file how it is made.
#include <unistd.h>

#include <cstdio>
#include <stdexcept>

#include "server/domains.h"
#include "server/for_games.h"
#include "server/orders.h"

int main(int count, char** arguments) try {
    const server::Options options = server::readOptions({arguments + 1, arguments + count});
    if (options.help) return std::fputs(server::helpText().c_str(), stdout) < 0;
    if (!options.game.empty()) server::startGame(options);

    server::Server server(options, server::allDomains());
    if (options.readsOrders) {
        server::executeOrders(server);
        return 0;
    }
    // Any signal may end it: the state is whole at every moment, and the broker goes along.
    server::logLine("ready; Ctrl-C ends it");
    for (;;) ::pause();
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 2;
}
