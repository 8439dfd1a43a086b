// Animations in one line, like the pictures of screen.h. A missing one is null, and its screen goes on
// without.
//
//     screen::playAnimation(this, "ui_anime_candle.ssba", screen::kEndless, {.at = screen::centre()});
#pragma once

#include "app/widgets/screen.h"
#include "app/widgets/zqss_player.h"

namespace screen {

inline constexpr int kEndless = 0, kOnce = 1;  // loops

// Waits for `play`. `pictures` take the place of those that the animation names.
ZQSSPlayer* addAnimation(engine::Node* parent, const std::string& file, int loops,
                         const Placement& placement = {}, const SSPlayer::Replacements& pictures = {});
ZQSSPlayer* playAnimation(engine::Node* parent, const std::string& file, int loops,
                          const Placement& placement = {}, const SSPlayer::Replacements& pictures = {});

}  // namespace screen
