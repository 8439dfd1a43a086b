// Endless motions of a unit's numbers and marks. Each cycle runs on a node and all below it; rows that are
// given the same clock as their phase move together, however late they were made.
#pragma once

#include "engine/scene/node.h"

class ZQLabelTTF;

// Phases are in seconds. All answer false for null.
class UnitStatusActionHandler {
public:
    static constexpr int kCycleTag = 0;

    // A node that has a cycle keeps it, and only takes the phase. First and second show in turn, 2.8 s each.
    static bool startAlternateFirst(engine::Node* node, float phase);
    static bool startAlternateSecond(engine::Node* node, float phase);
    static bool startFlash(engine::Node* node, float phase);

    // False too for a phase of 0 or less, which changes nothing, and for a node without a cycle.
    static bool restartRepeatAction(engine::Node* node, float phase);
    static bool stopAllActions(engine::Node* node);
};

// The glow of a value that is about to grow. Takes null.
void setGrowAnimation(ZQLabelTTF* label);
