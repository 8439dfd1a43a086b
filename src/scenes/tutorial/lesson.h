// Helper functions shared by the practice battle and the tutorial battle.
#pragma once

#include "engine/scene/node.h"

class BattleUnitData;
class ZQTutorialMessageLayer;

namespace lesson {

// The guide's y position, just above the footer, as a fraction of the window's height.
inline constexpr float POS_PER_Y_MSG_LAYER = 0.15f;

ZQTutorialMessageLayer* addGuide(engine::Node* parent, float height = POS_PER_Y_MSG_LAYER);
// Removes the guide and stops its callbacks. Does nothing if `guide` is null.
void removeGuide(ZQTutorialMessageLayer*& guide);

// Stops the animation that marks a unit as able to learn a move.
void stopAttentionHints(BattleUnitData& unit);
// Returns the unit's position on the screen.
engine::Point pointOf(const BattleUnitData& unit);
// Adds an animated hand that shows how to flick the unit. Returns null if the animation is missing.
engine::Node* addFlickingHand(engine::Node* parent, const BattleUnitData& unit, int z);

// Removes the child now, but destroys it at the end of the frame, in case it is the caller. Sets `child` to
// null.
template <class Child>
void removeAndReleaseLater(Child*& child) {
    if (!child) return;
    child->retain();
    child->releaseLater();
    child->removeFromParent();
    child = nullptr;
}

}  // namespace lesson
