// What several of the result's pages draw alike: numbers, animations and their cues. A missing
// animation is null, and the page goes on without it.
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

// By fractions of the node's size, or of the window's.
engine::Point pointInNode(const engine::Node* node, float x, float y);
engine::Point pointInWindow(float x, float y);

// In the digits' font.
engine::BitmapLabel* addNumber(engine::Node* parent, const std::string& text, const engine::Color& color,
                               const screen::Placement& placement);

// Its children fade with it.
class FadingSprite : public engine::Sprite {
public:
    void setOpacity(unsigned char opacity) override;
};

// Ends its fade. Takes null.
void showAtOnce(engine::Sprite* fading);

// ---- Animations

using screen::addAnimation, screen::playAnimation, screen::kEndless, screen::kOnce;
void showAndPlay(SSPlayer* player);

inline int lastFrameOf(const SSPlayer& player) {
    return player.getTotalFrame() - 1;
}
// Moves it on to that frame, and hands over each cue that it would have sent on the way. Never backwards.
void fastForward(SSPlayer& player, int frame, const std::function<void(const std::string& cue)>& onCue);

}  // namespace BattleResultParts
