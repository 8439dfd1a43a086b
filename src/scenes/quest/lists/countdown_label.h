// A text that tells how long something lasts, and follows the clock by itself.
#pragma once

#include <functional>
#include <string>

#include "app/widgets/screen.h"

class CountdownLabel : public engine::Node {
public:
    // `text` is asked once for each second of the server's clock. It ends at the node's position.
    static CountdownLabel* create(float fontSize, std::function<std::string()> text);
    void update(float seconds) override;

private:
    std::function<std::string()> text_;
    ZQLabelTTF* label_ = nullptr;  // a child
    long shownTime_ = 0;
};
