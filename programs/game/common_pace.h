// Keeps driven games that play together at one pace, on a quick machine as on a loaded one. Each writes how
// far it is into a file that all share; none runs ahead of the slowest, and who has no order follows the one
// who has. A game that ends, however it does, is no longer waited for.
#pragma once

#include <atomic>
#include <filesystem>
#include <vector>

namespace game {

class CommonPace {
public:
    // Joins where the others are. Throws std::runtime_error.
    explicit CommonPace(const std::filesystem::path& file);
    ~CommonPace();
    CommonPace(const CommonPace&) = delete;
    CommonPace& operator=(const CommonPace&) = delete;

    // Before a frame of this length.
    void step(double seconds);
    bool isBehind() const;

private:
    std::vector<double> timesOfOtherGames() const;

    int file_ = -1;
    std::atomic<double>* times_ = nullptr;  // seconds, by seat; mapped from the file
    int slot_ = 0;                          // ours while we hold the lock on that byte of the file
};

}  // namespace game
