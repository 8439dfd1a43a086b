// A gift on its way into a counter of the header: a trail of sparks. The gift box and the guide send them.
#pragma once

#include "engine/scene/action.h"
#include "engine/scene/node.h"

// Between two points of the world. `arrived` follows after a second; null is none.
void createTwinkleAnimation(engine::Node* layer, const engine::Point& from, const engine::Point& to,
                            engine::FiniteAction* arrived = nullptr);
