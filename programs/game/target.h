// What a person looks for on the screen, and how an order names it.
#pragma once

#include <string>

#include "game/words.h"

namespace game {

struct Target {
    enum class Kind { Text, Part, Picture, Tag, Class, Place };
    static constexpr const char* kHelp =
        "A TARGET is \"a whole text\", part \"of a text\", picture FILE, tag NUMBER, class NAME, or at X Y.\n"
        "Places are points of the 320 x 568 design, from the lower left corner.\n";

    Kind kind = Kind::Text;
    std::string name = {};
    int tag = 0;
    engine::Point place = {};

    static Target read(Words& words);
    // As `read` takes it.
    std::string words() const;
    // For a sentence.
    std::string describe() const;
};

// "X Y", without losing a bit.
std::string formatPoint(engine::Point point);
std::string formatNumber(double number);

}  // namespace game
