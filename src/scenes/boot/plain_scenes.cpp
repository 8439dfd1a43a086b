// The scenes of this room that are NOT_BUILT_YET.
#include "scenes/plain/plain_scene.h"

PLAIN_SCENE(AccountCreateScene)
PLAIN_SCENE(AccountSigninScene)
PLAIN_SCENE(PlmChangeLanguageScene)
PLAIN_SCENE(PlmLoginScene)
PLAIN_SCENE(PlmRegisterScene)
PLAIN_SCENE(TieAccountScene)
