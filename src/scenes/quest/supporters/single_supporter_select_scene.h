// Between the quest list and the deck choice: the player borrows another's unit. It shows the offer that the
// home screen has loaded, and asks the server only when the player wants a new one.
#pragma once

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"

class BottomNavibarLayer;

class SingleSupporterSelectScene : public ZQBaseScene<SingleSupporterSelectScene>,
                                   public HttpJsonloaderDelegate<SingleSupporterSelectScene> {
public:
    static constexpr int kPopupZ = 5;

    // ---- For its list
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

    // Its children.
    engine::Node* list_ = nullptr;
    BottomNavibarLayer* bar_ = nullptr;
};
