// Helpers for the numbers, animations and cues of the result pages. If an animation is missing, they return
// null, and the page continues without the animation.
#pragma once

#include <functional>
#include <string>

#include "app/widgets/animations.h"
#include "app/widgets/screen.h"
#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "engine/text/picture_labels.h"

namespace BattleResultParts {

inline constexpr unsigned char kOpaque = 255, kShade = 204;

// `x` and `y` are fractions of the node's or the window's size.
engine::Point pointInNode(const engine::Node* node, float x, float y);
engine::Point pointInWindow(float x, float y);

// Adds a number in the digit font.
engine::BitmapLabel* addNumber(engine::Node* parent, const std::string& text, const engine::Color& color,
                               const screen::Placement& placement);

// A sprite that passes its opacity on to its children.
class FadingSprite : public engine::Sprite {
public:
    void setOpacity(unsigned char opacity) override;
};

// Stops the fade and shows the sprite at full opacity. `fading` may be null.
void showAtOnce(engine::Sprite* fading);

// ---- Animations

using screen::addAnimation, screen::playAnimation, screen::kEndless, screen::kOnce;
void showAndPlay(SSPlayer* player);

inline int lastFrameOf(const SSPlayer& player) {
    return player.getTotalFrame() - 1;
}
// Skips an animation forward to a frame, and calls `onCue` for every skipped cue. Never moves the animation
// backwards.
void fastForward(SSPlayer& player, int frame, const std::function<void(const std::string& cue)>& onCue);

}  // namespace BattleResultParts
