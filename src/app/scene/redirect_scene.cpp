#include "app/scene/redirect_scene.h"

#include <utility>

#include "app/widgets/screen.h"
#include "engine/nodes/render_texture.h"

using namespace engine;

namespace {

SceneDoor doorOfNumber(int id) {
    switch (id) {
        case RedirectScene::kMyPage:
            return doorOf<MyPageScene>;
        case RedirectScene::kUnitMenu:
            return doorOf<UnitMenuScene>;
        case RedirectScene::kMaintenance:
            return doorOf<MaintenanceScene>;
        case RedirectScene::kGameRegulation:
            return doorOf<GameRegulationScene>;
        case RedirectScene::kChangeGameRegulation:
            return doorOf<ChangeGameRegulationScene>;
        case RedirectScene::kQuestSelect:
            return doorOf<QuestSelectScene>;
        case RedirectScene::kGacha:
            return doorOf<GachaScene>;
        case RedirectScene::kUpgrade:
            return doorOf<UpgradeScene>;
        case RedirectScene::kMenu:
            return doorOf<MenuScene>;
        case RedirectScene::kShop:
            return doorOf<ShopScene>;
        case RedirectScene::kTutorial:
            return doorOf<ZQTutorialScene>;
        case RedirectScene::kBattleTutorial:
            return doorOf<BattleTutorialScene>;
        case RedirectScene::kAccountBan:
            return doorOf<AccountBanScene>;
        case RedirectScene::kAreaMap:
            return doorOf<AreaMapScene>;
        case RedirectScene::kQuestDeckSelect:
            return doorOf<QuestDeckSelectScene>;
        case RedirectScene::kMultiRoomList:
            return doorOf<MultiRoomListScene>;
        default:
            return doorOf<StartScene>;
    }
}

}  // namespace

void RedirectScene::setRedirectSceneID(int id) {
    sRedirectSceneID = id;
    spVisitScene.reset();
    if (const Layer* const layer = running()) spVisitScene = layer->getSerial();
}

void RedirectScene::initScene() {
    if (const auto serial = std::exchange(spVisitScene, std::nullopt)) {
        if (const Layer* const left = withSerial(*serial)) showStillPicture(left->getParent());
    }
    runAction(screen::call([this] { redirectScene(); }));
}

void RedirectScene::showStillPicture(Node* scene) {
    if (!scene) return;
    RenderTexture* const still = RenderTexture::create(int(screen::size().width), int(screen::size().height));
    if (!still) return;
    still->begin();
    scene->visit();
    still->end();
    screen::add(this, still, {.at = screen::centre()});
}

void RedirectScene::redirectScene() {
    leave(this, tamselBase::Transition::Replace, doorOfNumber(sRedirectSceneID));
}

SCENE_DOOR(RedirectScene)
