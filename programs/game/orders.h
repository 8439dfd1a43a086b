// Lines on the standard input that play the game and act for the world around the phone: "tap Yes",
// "background", "position 13.7 100.5". Scripts, testers and play-throughs use them; "help" lists them.
#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <vector>

#include "game/driver.h"

namespace game {

// One order being carried out. It throws Words::Wrong or Lost when it can't be.
struct OrderContext {
    Driver& driver;
    Words words;                          // those after the order's name
    const std::filesystem::path& folder;  // from which file names count
    std::string answer = {};
};

struct Order {
    const char *name, *value, *help;
    void (*execute)(OrderContext& context);
};

std::span<const Order> playOrders();   // eyes, hands and time
std::span<const Order> phoneOrders();  // the world around the phone

class Orders {
public:
    // On the standard output every line of an answer is indented; a line with one of the two words ends it.
    static constexpr std::string_view kIndent = "  ", kDone = "ok", kFailed = "failed";
    struct Answer {
        bool done = true;
        std::string text = {};
    };

    explicit Orders(Driver& driver, int input = 0);
    void add(std::span<const Order> more);

    // Carries out the lines that have come; never waits for one.
    void read();
    // Until there is something to read.
    void await() const;
    bool isOpen() const { return open_; }
    Answer execute(const std::string& line);

    static std::string helpText();

private:
    Driver& driver_;
    const int input_;
    const std::filesystem::path folder_ = std::filesystem::current_path();
    std::vector<Order> known_;
    bool open_ = true;
    std::string rest_;  // the beginning of a line
};

}  // namespace game
