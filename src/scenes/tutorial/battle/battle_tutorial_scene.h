// The first battle of a new player: fetches its start data, builds a layer for each try at each round, tells
// the server how far he has come, and leads home.
#pragma once

#include <memory>
#include <vector>

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"
#include "scenes/tutorial/battle/battle_tutorial_layer.h"
#include "scenes/tutorial/battle/round_operator.h"

class BattleTutorialScene : public ZQBaseScene<BattleTutorialScene>,
                            public ITutorialBattleController,
                            public HttpJsonloaderDelegate<BattleTutorialScene> {
public:
    void initScene() override;
    void termScene() override;

    void requestNextBattle() override;
    void requestRoundRetry() override { showBattleLayer(); }
    void finshedTutorial() override;

    void httpSuccessCallback(HttpConnector* connector) override;
    bool httpAutoRetryCallbackShowPopup(HttpConnector* connector) override;
    bool httpErrorCallback(HttpConnector* connector) override;

private:
    void requestQuest();
    void startTutorialQuest(const std::string& json);
    // In the place of the one that is there.
    void showBattleLayer();
    bool isTutorialRoundFinished() const;

    void sendTutorialLog(int progress);
    void receivedSendLogCallback();
    bool isTutorialSendLogCompleted() const { return mPendingLogs < 1; }
    void finalizeScene();

    // Its children: until the start data have come, and from then on.
    engine::Node* mLoader = nullptr;
    BattleTutorialLayer* mBattleLayer = nullptr;
    std::vector<std::unique_ptr<BattleTutorialRoundOperator>> mRoundOperators;
    int mPendingLogs = 0;  // not answered, or not even sent: one for each round
    bool mIsFinishRequested = false;
};
