// A trail of sparks that flies to a counter in the header when the player receives a gift. Used by the gift
// box and the guide.
#pragma once

#include "engine/scene/action.h"
#include "engine/scene/node.h"

// Plays the trail between two points in world space. `arrived` is an optional action that runs after one
// second.
void createTwinkleAnimation(engine::Node* layer, const engine::Point& from, const engine::Point& to,
                            engine::FiniteAction* arrived = nullptr);
