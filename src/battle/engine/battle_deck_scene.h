// The loader between a quest's start, or the question whether to resume, and the battle: it clears what an
// earlier battle has left, and waits for a room's members, for the pictures and for the skills' effects.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/scene/qv_scene.h"
#include "framework/media/bridge/phone_services.h"
#include "framework/media/spritestudio/load_workers.h"
#include "multiplayer/sync/sync_listeners.h"

class BattleSyncData;

class BattleDeckScene : public tamselBase::QVScene<BattleDeckScene>,
                        private ISSPlayerTextureAsyncLoadWorkerEventListner,
                        private SyncLoaderListener {
public:
    ~BattleDeckScene() override;
    void initScene() override;

private:
    // ---- Until every member has come; then as alone
    void joinRoom();
    void updateScene(float);
    void sendJoinRequest();
    void endJoining();
    std::string getStartJson() const override;
    bool applyStartJson(const std::string& text) override;
    void setJoinStep(JoinStep step) override { mJoinStep = step; }

    // ---- When that fails
    void finalizeSceneToMyPageWithNetworkErrorDialog();
    void mFinalizeSceneToMyPageWithDialog(const std::string& message);
    void mFinalizeSceneToMyPage();

    // ---- Loading
    // The animations whose pictures are loaded beforehand, so that no action waits for one.
    static const std::vector<std::string> ASYNC_LOAD_LIST;

    void redirectBattleScene();
    void startTextureAsyncLoad();
    void onLoadExit(SSPlayerTextureAsyncLoadWorker*) override { mTexturesLoaded = true; }
    void loadCheckUpdate(float);
    virtual void gotoBattleScene();

    std::optional<ScreenWakeLock> mWakeLock;  // with others, unless that fails
    bool mIsNewBattle = false;
    BattleSyncData* mSyncData = nullptr;  // null alone, and when it would not start
    JoinStep mJoinStep = JoinStep::None;
    bool mJoinedSent = false;
    engine::Ref<tamselApp::util::QXScheduler> mTextureLoad;
    bool mTexturesLoaded = false;
};
