// Backgrounds for the pages where a new player chooses a leader and a name.
#pragma once

#include "engine/scene/layer.h"

// Replaces the scene's current page with an empty one that has this background.
engine::Layer* addBGLayer(engine::Node* scene, const char* background);
// Replaces the scene's current page with an empty one that has the standard background and ornaments.
engine::Layer* addBaseFrame(engine::Node* scene);
