// The loader between a quest's start, or the question whether to resume, and the battle: it clears what an
// earlier battle has left, and waits for the pictures and the skills' effects.
#pragma once

#include "app/scene/qv_scene.h"
#include "framework/media/spritestudio/load_workers.h"

class BattleDeckScene : public tamselBase::QVScene<BattleDeckScene>,
                        private ISSPlayerTextureAsyncLoadWorkerEventListner {
public:
    ~BattleDeckScene() override;
    void initScene() override;

private:
    // Until every member has come; then as alone.
    void joinRoom();

    void redirectBattleScene();
    void showLoadingAnimation();
    void startTextureAsyncLoad();
    void onLoadExit(SSPlayerTextureAsyncLoadWorker*) override { mTexturesLoaded = true; }
    void loadCheckUpdate(float);
    virtual void gotoBattleScene();

    bool mIsNewBattle = false;
    engine::Ref<tamselApp::util::QXScheduler> mTextureLoad;
    bool mTexturesLoaded = false;
};
