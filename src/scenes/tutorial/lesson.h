// What the practice and the tutorial battle do alike: both are scenes that hold a battle as a child, with the
// guide in front of it.
#pragma once

#include "engine/scene/node.h"

class BattleUnitData;
class ZQTutorialMessageLayer;

namespace lesson {

// Where the guide stands, as a share of the window's height: just above the footer.
inline constexpr float POS_PER_Y_MSG_LAYER = 0.15f;

ZQTutorialMessageLayer* addGuide(engine::Node* parent, float height = POS_PER_Y_MSG_LAYER);
// He falls silent and goes. Nothing for null.
void removeGuide(ZQTutorialMessageLayer*& guide);

// It no longer hints that a move may spark in it.
void stopAttentionHints(BattleUnitData& unit);
// On the screen.
engine::Point pointOf(const BattleUnitData& unit);
// A hand that pulls the unit straight back. Null without its animation.
engine::Node* addFlickingHand(engine::Node* parent, const BattleUnitData& unit, int z);

// Takes a child away, which lives on until the frame's end: it may be the one that has asked for this.
template <class Child>
void removeAndReleaseLater(Child*& child) {
    if (!child) return;
    child->retain();
    child->releaseLater();
    child->removeFromParent();
    child = nullptr;
}

}  // namespace lesson
