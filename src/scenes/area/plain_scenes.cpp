// The scenes of this room that are NOT_BUILT_YET.
#include "scenes/plain/plain_scene.h"

PLAIN_SCENE(RankingCurrentMeshScene)
PLAIN_SCENE(RankingMyMeshScene)
