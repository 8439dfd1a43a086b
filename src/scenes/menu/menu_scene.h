// The menu screen, with a row for each entry of "menu_content.json". Most rows open another screen or a web
// page. One row links the game to an account, for which it requests a code from the publisher.
#pragma once

#include <vector>

#include "app/requests/http_jsonloader_delegate.h"
#include "app/scene/zq_base_scene.h"
#include "scenes/menu/menu_content.h"

class MenuScene : public ZQBaseScene<MenuScene>, public HttpJsonloaderDelegate<MenuScene> {
public:
    void initScene() override;
    void enter() override;
    void keyBackClicked() override;
    void httpSuccessCallback(HttpConnector* connector) override;

    // Asks for confirmation and returns to the title. No row of the menu calls this. The "Title" row returns
    // without asking.
    void mConfirmToReboot();

private:
    void addRows();
    void updateScene(int position);
    void requestTieAccount();

    std::vector<MenuSceneContentData> items;
    bool waitsForTieCode_ = false;
};
