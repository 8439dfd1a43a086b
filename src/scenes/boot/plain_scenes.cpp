// The scenes of this room that are NOT_BUILT_YET.
#include "scenes/plain/plain_scene.h"

PLAIN_SCENE(AccountBanScene)
PLAIN_SCENE(AccountCreateScene)
PLAIN_SCENE(AccountSigninScene)
PLAIN_SCENE(ChangeGameRegulationScene)
PLAIN_SCENE(GameRegulationScene)
PLAIN_SCENE(GpsStandbyScene)
PLAIN_SCENE(MaintenanceScene)
PLAIN_SCENE(PlmChangeLanguageScene)
PLAIN_SCENE(PlmLoginScene)
PLAIN_SCENE(PlmRegisterScene)
PLAIN_SCENE(ResourceDownloadScene)
PLAIN_SCENE(StartScene)
PLAIN_SCENE(TieAccountScene)
PLAIN_SCENE(TitleScene)
PLAIN_SCENE(UpgradeScene)
