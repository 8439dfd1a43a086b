// The second page of the menu: options, records, terms, licences, and the buttons to transfer or delete the
// saved game.
#pragma once

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"

class ExtraMenuScene : public ZQBaseScene<ExtraMenuScene>, public HttpJsonloaderDelegate<ExtraMenuScene> {
public:
    void initScene() override;
    void httpSuccessCallback(HttpConnector* connector) override;

    // Asks for confirmation and returns to the title. No row of the menu calls this.
    void mConfirmToReboot();
    // Asks the player twice, informs the server, and only then deletes the saved game on this device.
    void mConfirmToReset();

private:
    void updateScene(int tag);
    void toMenuScene(engine::Object*) { replaceScene<MenuScene>(); }
    void mConfirmToReset2();
    void requestReset();
    static void resetUserData();
    static void mRedirectToStartScene();
};
