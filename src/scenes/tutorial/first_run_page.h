// The ground on which a new player chooses a leader and a name.
#pragma once

#include "engine/scene/layer.h"

// A layer with that background, in the place of the scene's page before.
engine::Layer* addBGLayer(engine::Node* scene, const char* background);
// The same with the common background and its ornaments.
engine::Layer* addBaseFrame(engine::Node* scene);
