// A scene that can't be left at any moment (a room, a purchase) is asked by its header and its footer first.
//
//     header->interrupter = footer->interrupter = this;
#pragma once

class VantoPollingInterrupter {
public:
    virtual ~VantoPollingInterrupter() = default;

    // True lets the player go. With false the scene sees to the rest itself, as with a dialog.
    virtual bool checkPolling() = 0;

    // Asks the interrupter, if there is one.
    static bool mayLeave(VantoPollingInterrupter* interrupter, int sceneId) {
        if (!interrupter) return true;
        interrupter->targetSceneId = sceneId;
        return interrupter->checkPolling();
    }

    int targetSceneId = 0;  // where the player wants to go: a RedirectScene::SceneID
};
