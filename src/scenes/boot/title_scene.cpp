#include "scenes/boot/title_scene.h"

#include <utility>

#include "app/widgets/screen.h"
#include "client/storage/personal_database.h"
#include "client/storage/zq_common_data.h"
#include "scenes/boot/resource_download_scene.h"
#include "scenes/plain/plain_scene.h"

void TitleScene::initScene() {
    NOT_BUILT_YET("the title's movie, buttons and logins");
    showPlainScene(this, "TitleScene");
    setTouchMode(engine::TouchMode::OneByOne);
    setTouchEnabled(true);
    if (std::exchange(sSkipFlag3, false)) runAction(screen::call([this] { nextScene(); }));
}

void TitleScene::nextScene() {
    ZQCommonData* const progress = ZQCommonData::getInstance();
    progress->loadTutorialDatabase();
    const bool begun = progress->tutorialStep != ZQCommonData::kTutorialNotStarted;
    if (std::string uuid; !begun && !PersonalDatabase::getInstance()->getUUID(uuid))
        return replaceScene<ZQTutorialOpeningScene>();
    ResourceDownloadScene::setRedirectSceneID(begun ? RedirectScene::kMyPage : RedirectScene::kTutorial);
    replaceScene<ResourceDownloadScene>();
}

SCENE_DOOR(TitleScene)
