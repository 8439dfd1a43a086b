// What the walks through the menu share: its rows, and the links of a web page.
#pragma once

#include "play/home.h"
#include "play/scenes.h"
#include "play/steps.h"

namespace play {

inline constexpr const char* kMenuTab = "cmn_footer_icon_menu_v_2_1_0.png";

// At home, with few frames: nothing here depends on them.
struct InTheMenu : AtHome {
    explicit InTheMenu(const Options& options = {}) : AtHome(options) { player.setFrameRate(15); }
};

// Scrolls down to it first.
inline void pressRow(Player& player, const std::string& name, Line line = Line::current()) {
    const Target row = picture("menu_btn_" + name + ".png", line);
    const auto isClear = [&] { return player.sees(row) && player.find(row).place.y > 110; };
    player.pass(1);
    for (int pull = 0; pull < 5 && !isClear(); ++pull) player.drag({160, 200}, {160, 400});
    player.tap(row);
    player.pass(0.5);
}

// The page is no part of the game's nodes: its links are found as the eye finds them, by their blue. Counts
// from the top.
inline void tapLink(Player& player, std::size_t index) {
    const engine::Image image = player.picture();
    const float scale = float(image.width) / 320;
    const auto isBlue = [&](int y) {
        const unsigned char* const pixel = &image.pixels[4 * (y * image.width + int(20 * scale))];
        return pixel[0] < 40 && pixel[2] > 180;
    };
    std::vector<float> tops;
    for (int y = 1; y < image.height; ++y)
        if (isBlue(y) && !isBlue(y - 1)) tops.push_back(float(image.height - y) / scale);
    ASSERT_LT(index, tops.size()) << player.page();
    player.tap(engine::Point(160, tops[index] - 15));
}

}  // namespace play
