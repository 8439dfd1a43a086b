// The scenes of this room that are NOT_BUILT_YET.
#include "scenes/plain/plain_scene.h"

PLAIN_SCENE(ItemBoxScene)
PLAIN_SCENE(UnitBuildupScene)
PLAIN_SCENE(UnitEvolutionScene)
