// The menu's second page: options, records, terms, licences, and the two ways in which a game leaves this
// device: for another one, or for good.
#pragma once

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"

class ExtraMenuScene : public ZQBaseScene<ExtraMenuScene>, public HttpJsonloaderDelegate<ExtraMenuScene> {
public:
    void initScene() override;
    void httpSuccessCallback(HttpConnector* connector) override;
    bool httpErrorCallback(HttpConnector* connector) override;

    // Asks, and returns to the title. No row calls it.
    void mConfirmToReboot();
    // Asks twice, tells the server, and only then forgets the game on this device.
    void mConfirmToReset();

private:
    void updateScene(int tag);
    void toMenuScene(engine::Object*) { replaceScene<MenuScene>(); }
    void mConfirmToReset2();
    void requestReset();
    static void resetUserData();
    static void mRedirectToStartScene();
};
