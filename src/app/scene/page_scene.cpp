#include "app/scene/page_scene.h"

#include "app/widgets/screen.h"
#include "app/widgets/ui_utilities.h"
#include "client/base/plm_data.h"
#include "client/http/http_manager.h"
#include "client/http/url_manager.h"
#include "client/storage/personal_database.h"

using namespace engine;

namespace page_scene {

Rect addTitleAndFooter(Node* scene, const std::string& titlePicture, MenuItem::Handler close) {
    constexpr int kFooterZ = 2, kMenuZ = 3, kMenuTag = 3;
    constexpr float kButtonHeightsUp = 1.1f;
    const Size window = screen::size();
    const float middle = window.width / 2;
    const Sprite* const title =
        screen::addPicture(scene, titlePicture, {.at = {middle, window.height}, .anchor = screen::kTop});
    Sprite* const footer = screen::addPicture(scene, "bg_footer.png",
                                              {.at = {middle, 0}, .anchor = screen::kBottom, .z = kFooterZ});
    ZQButton* const button =
        screen::addButton(screen::addMenu(footer, {.z = kMenuZ, .tag = kMenuTag}), "cmn_btn_ok.png", close);
    button->setPosition({middle, kButtonHeightsUp * button->getContentSize().height});

    const float above = title->getContentSize().height, below = footer->getContentSize().height;
    return ZQNodeUIUtil::getWebviewSize(0, above, window.width, window.height - above - below);
}

std::string addressOf(const std::string& path) {
    return URLManager::getAppHostBaseURL() + path;
}

std::map<std::string, std::string> playerHeaders() {
    return {{"USER-AGENT", HttpManager::getUserAgent()},
            {"X-SESSION", PersonalDatabase::getInstance()->getSession()},
            {"Locale", plmData::getInstance()->getLocale()}};
}

}  // namespace page_scene
