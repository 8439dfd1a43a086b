// What happens to a phone from outside, as lines on the standard input: "back", "background", "position 13.7
// 100.5". Scripts and testers play along with it. "help" lists the orders.
#pragma once

#include <string>

#include "phone/window/running_phone.h"

namespace game {

class Orders {
public:
    explicit Orders(phone::window::RunningPhone& phone, int input = 0) : phone_(phone), input_(input) {}

    // Carries out the lines that have come; never waits.
    void read();
    // The answer to one line; empty when there is nothing to say.
    std::string obey(const std::string& line);

private:
    phone::window::RunningPhone& phone_;
    const int input_;
    bool open_ = true;
    std::string rest_;  // the beginning of a line
};

}  // namespace game
