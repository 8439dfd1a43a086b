// One run of the game as a process of its own: takes orders, gives answers, and writes its log to a file.
#pragma once

#include <sys/types.h>

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "game/orders.h"

namespace play {

class GameProcess {
public:
    // The log is added to what the file holds. The game dies with the thread that started it.
    GameProcess(const std::filesystem::path& program, std::vector<std::string> arguments,
                const std::filesystem::path& log);
    ~GameProcess();
    GameProcess(const GameProcess&) = delete;
    GameProcess& operator=(const GameProcess&) = delete;

    // Nothing when the game has died, or hangs.
    std::optional<game::Orders::Answer> ask(const std::string& order);
    // As a phone does it, without a warning. Any thread, until `end`.
    void kill() const;
    // Closes its input and waits for its end. Empty for a good one or a kill, else how it ended.
    std::string end();

private:
    std::optional<std::string> readLine();

    pid_t id_ = 0;
    int line_ = -1;     // its standard input and output
    std::string rest_;  // read, but not yet taken
    bool hangs_ = false;
};

}  // namespace play
