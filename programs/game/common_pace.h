// Synchronises remote-controlled game clients that play together, even on a machine under heavy load. Each
// client writes its own time to a shared file. No client gets more than a few frames ahead of the slowest
// one. A client that has no command to execute follows the others. Clients that have ended or crashed are
// ignored.
#pragma once

#include <atomic>
#include <filesystem>
#include <vector>

namespace game {

class CommonPace {
public:
    // Registers this client in the file. Its time starts at the time of the client that is furthest ahead.
    // Throws std::runtime_error if the file has no room for another client.
    explicit CommonPace(const std::filesystem::path& file);
    ~CommonPace();
    CommonPace(const CommonPace&) = delete;
    CommonPace& operator=(const CommonPace&) = delete;

    // Waits while this client is too far ahead of another one. Call this before each frame, with the frame's
    // duration.
    void step(double seconds);
    bool isBehind() const;

private:
    std::vector<double> timesOfOtherGames() const;

    int file_ = -1;
    std::atomic<double>* times_ = nullptr;  // time of each client in seconds, in the memory-mapped file
    int slot_ = 0;                          // index of this client in `times_`, reserved by a file lock
};

}  // namespace game
