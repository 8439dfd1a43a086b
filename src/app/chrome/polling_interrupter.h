// An interface for scenes that the player can't always leave, for example during a purchase. The scene's
// header and footer call `checkPolling` before they open another scene.
//
//     header->interrupter = footer->interrupter = this;
#pragma once

class VantoPollingInterrupter {
public:
    virtual ~VantoPollingInterrupter() = default;

    // Returns true if the player may leave immediately. Otherwise the scene handles the attempt itself, for
    // example by asking for confirmation.
    virtual bool checkPolling() = 0;

    // Returns true if the interrupter lets the player leave, or if there is no interrupter.
    static bool mayLeave(VantoPollingInterrupter* interrupter, int sceneId) {
        if (!interrupter) return true;
        interrupter->targetSceneId = sceneId;
        return interrupter->checkPolling();
    }

    int targetSceneId = 0;  // the scene that the player wants to open, a RedirectScene::SceneID
};
