// A scene that redirects to another scene by its id. Set the id first, then open this scene. It shows a
// screenshot of the previous scene, and is replaced in its first frame.
//
//     RedirectScene::setRedirectSceneID(RedirectScene::kMaintenance);
//     replaceScene<RedirectScene>();
#pragma once

#include <optional>

#include "app/scene/qv_scene.h"

class RedirectScene : public tamselBase::QVScene<RedirectScene> {
public:
    // The server also sends these ids, so they must not change. The footer uses them for its tabs.
    enum SceneID : int {
        kNone = 0,
        kStart = 1,
        kMyPage = 2,
        kRestart = 3,
        kUnitMenu = 5,
        kMaintenance = 7,
        kGameRegulation = 9,
        kChangeGameRegulation = 10,
        kQuestSelect = 13,
        kGacha = 16,
        kUpgrade = 18,
        kMenu = 20,
        kShop = 21,
        kTutorial = 24,
        kBattleTutorial = 28,
        kAccountBan = 29,
        kAreaMap = 30,
        kQuestDeckSelect = 31,
        kMultiRoomList = 32,
        // The following ids are used only by the header bar.
        kRankingMyMesh = 33,
        kProfile = 34,
    };

    // Sets the scene that RedirectScene opens. The id stays set until the next call. If no scene has this id,
    // RedirectScene opens the start scene.
    static void setRedirectSceneID(int id);

    void initScene() override;

private:
    void showStillPicture(engine::Node* scene);
    void redirectScene();

    static inline int sRedirectSceneID = kNone;
    // Serial of the layer that was running when `setRedirectSceneID` was called. The layer may no longer
    // exist.
    static inline std::optional<Serial> spVisitScene;
};
