// The screen for borrowing another player's unit, between the quest list and the deck selection. It shows the
// supporters that the home screen has loaded, and sends a request only if the player wants to see others.
#pragma once

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"

class BottomNavibarLayer;

class SingleSupporterSelectScene : public ZQBaseScene<SingleSupporterSelectScene>,
                                   public HttpJsonloaderDelegate<SingleSupporterSelectScene> {
public:
    static constexpr int kPopupZ = 5;

    // ---- For the list
    void supporterReload();
    void mAnimateNavibarsOut();
    void mGotoSingleDeckSelectScene() { replaceScene<QuestDeckSelectScene>(); }

private:
    void initScene() override;
    void mShowFrame();
    void mCreateSingleSupporterIndexLayer();
    void mReturnToQuestSelectScene(engine::Object*);

    void httpSuccessCallback(HttpConnector* connector) override;
    bool httpErrorCallback(HttpConnector*) override;

    // Children of the scene.
    engine::Node* list_ = nullptr;
    BottomNavibarLayer* bar_ = nullptr;
};
