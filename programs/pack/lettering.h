// Words as outlines: shaped by HarfBuzz, so that Thai marks sit where they belong, and handed to a drawing as
// the data of an SVG path. Any thread.
#pragma once

#include <filesystem>
#include <string>

namespace pack {

struct Lettering {
    enum class Align { kLeft, kMiddle, kRight };

    std::string text;  // lines are parted by the two signs \n
    std::string font = "NotoSans-Bold";
    double size = 24, x = 0, y = 0;  // pixels; y is the middle of the capitals
    double width = 0;                // it shrinks to fit; 0: it need not
    double spacing = 0;              // pixels between letters
    double leading = 1.2;            // from line to line, in sizes
    Align align = Align::kMiddle;

    // The longest line before it shrinks.
    double measure() const;
    std::string outline() const;
};

// The file of one of the machine's fonts, by its name without the ending.
std::filesystem::path findFont(const std::string& name);

}  // namespace pack
