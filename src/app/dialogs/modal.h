// Helpers for dialogs and popups: dimming, buttons, opening and closing animations, and opacity.
#pragma once

#include <functional>
#include <string>

#include "app/widgets/buttons.h"
#include "engine/scene/layer.h"

namespace modal {

// The states of a dialog or popup, in order. A dialog never returns to an earlier state, so only the player's
// first answer counts.
enum class Phase { Opening, Open, Closing, Closed };

inline constexpr unsigned char kDim = 145;

// Creates a black full-screen layer that fades in to `opacity`.
engine::ColorLayer* createDimming(unsigned char opacity = kDim);

// Creates a button, which the caller has to add to a menu. If the picture is missing, returns an empty
// button, never null.
ZQButton* createButton(const std::string& picture, engine::MenuItem::Handler handler, int tag);

// Creates an action that makes a node spring to full size and fade in, and then calls `done`.
engine::Action* createOpening(float fadeSeconds, std::function<void()> done);
// Creates an action that makes a node shrink to `scale` and fade out, and then calls `done`.
engine::Action* createClosing(float scaleSeconds, float scale, std::function<void()> done);

// Sets the opacity of all descendants of `window` except the dimming, which is faded separately.
void setOpacityBelow(const engine::Node* window, unsigned char opacity, int dimmingTag);

}  // namespace modal
