// A web page from the game's server with the possible results of an event's draws. The scene is pushed over
// the list of offers.
#include "app/scene/page_scene.h"
#include "client/base/format_text.h"
#include "phone/device/sdkbox/plugin_google_analytics.h"
#include "scenes/shop/gacha/gacha_entries.h"

class GachaTopicScene : public PageScene<GachaTopicScene>, public GachaTopicEntrance {
    void initScene() override {
        sdkbox::PluginGoogleAnalytics::logScreen("GachaTopicScene");
        showPage("ttl_information_gacha.png",
                 formatText("/gachas/%06llu/topic.html", static_cast<unsigned long long>(mTopicId)));
    }
};

SCENE_DOOR(GachaTopicScene)
