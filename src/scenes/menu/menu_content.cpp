#include "scenes/menu/menu_content.h"

#include <algorithm>
#include <array>

#include "client/base/json.h"

void MenuSceneContentData::updateType(std::string_view keyword) {
    constexpr std::array<std::string_view, std::size_t(kType::Unknown)> kKeywords{
        "Infomation", "Shop", "VipRoom", "Areamap",    "Mission", "Friend", "Profile", "MessageBox",
        "Official",   "Help", "Other",   "Tieaccount", "Redeem",  "Title",  "ExecUrl"};
    type = kType(std::ranges::find(kKeywords, keyword) - kKeywords.begin());
}

std::vector<MenuSceneContentData> loadMenuContent() {
    std::vector<MenuSceneContentData> items;
    const JSON::Document file = JSON::parseFile("menu_content.json");
    for (const JSON::Value entry : JSON::elements(file, "menu_item")) {
        MenuSceneContentData& item = items.emplace_back();
        item.imageName = JSON::getString(entry, "image_name");
        item.updateType(JSON::getString(entry, "type"));
        if (item.type == MenuSceneContentData::kType::ExecUrl) item.url = JSON::getString(entry, "url");
    }
    return items;
}
