// The town by night, behind whatever shows before there is a screen of its own: loading, tips, questions.
#pragma once

#include "engine/nodes/sprite.h"

engine::Sprite* addNightView(engine::Node* parent, int z = 0);
// With the loading animation in its middle.
void addNightLoader(engine::Node* parent);
