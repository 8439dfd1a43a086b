// The scenes of this room that are NOT_BUILT_YET.
#include "scenes/plain/plain_scene.h"

PLAIN_SCENE(CheatScene)
PLAIN_SCENE(DebugMenuScene)
PLAIN_SCENE(DebugScene)
PLAIN_SCENE(DebugTipsScene)
PLAIN_SCENE(EnvironmentSelectScene)
PLAIN_SCENE(ExtraMenuScene)
PLAIN_SCENE(GameRecordScene)
PLAIN_SCENE(MenuScene)
PLAIN_SCENE(OptionScene)
