// The scenes of this room that are NOT_BUILT_YET.
#include "scenes/plain/plain_scene.h"

PLAIN_SCENE(GachaTopicScene)
PLAIN_SCENE(ShopScene)
PLAIN_SCENE(XRedeemScene)
PLAIN_SCENE(XVipScene)
