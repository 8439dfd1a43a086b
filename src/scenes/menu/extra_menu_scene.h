// The menu's second page: options, records, terms, licences and the data transfer. It can also start the game
// over, as a new player; no row does that.
#pragma once

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"

class ExtraMenuScene : public ZQBaseScene<ExtraMenuScene>, public HttpJsonloaderDelegate<ExtraMenuScene> {
public:
    void initScene() override;
    void httpSuccessCallback(HttpConnector* connector) override;
    bool httpErrorCallback(HttpConnector* connector) override;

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
