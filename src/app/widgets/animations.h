// Helpers that create an animation and add it to a node. They return null if the animation doesn't exist.
//
//     screen::playAnimation(this, "ui_anime_candle.ssba", screen::kEndless, {.at = screen::centre()});
#pragma once

#include "app/widgets/screen.h"
#include "app/widgets/zqss_player.h"

namespace screen {

inline constexpr int kEndless = 0, kOnce = 1;  // values for `loops`

// `addAnimation` doesn't start the animation; `playAnimation` does. `pictures` maps the names of pictures in
// the animation to their replacements.
ZQSSPlayer* addAnimation(engine::Node* parent, const std::string& file, int loops,
                         const Placement& placement = {}, const SSPlayer::Replacements& pictures = {});
ZQSSPlayer* playAnimation(engine::Node* parent, const std::string& file, int loops,
                          const Placement& placement = {}, const SSPlayer::Replacements& pictures = {});

}  // namespace screen
