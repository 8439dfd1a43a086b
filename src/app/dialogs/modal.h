// What dialogs and popups have in common: the dark behind them, their motions, and a fade of all they hold.
#pragma once

#include <functional>
#include <string>

#include "app/widgets/buttons.h"
#include "engine/scene/layer.h"

namespace modal {

// The life of a window goes one way only, so its first answer stands.
enum class Phase { Opening, Open, Closing, Closed };

inline constexpr unsigned char kDim = 145;

// Black, as large as the window; it darkens to that opacity by itself.
engine::ColorLayer* createDimming(unsigned char opacity = kDim);

// For a row that is not made yet. Never null: a missing picture leaves it empty.
ZQButton* createButton(const std::string& picture, engine::MenuItem::Handler handler, int tag);

// Springs to full size and fades in.
engine::Action* createOpening(float fadeSeconds, std::function<void()> done);
// Shrinks and fades out.
engine::Action* createClosing(float scaleSeconds, float scale, std::function<void()> done);

// Of all below the window but its dimming, which has a fade of its own.
void setOpacityBelow(const engine::Node* window, unsigned char opacity, int dimmingTag);

}  // namespace modal
