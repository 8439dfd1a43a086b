// What the menu offers is decided by "menu_content.json": its entries, their pictures and their order.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct MenuSceneContentData {
    // Spelled as the file's keywords are.
    enum class kType {
        Infomation,
        Shop,
        VipRoom,
        Areamap,
        Mission,
        Friend,
        Profile,
        MessageBox,
        Official,
        Help,
        Other,
        Tieaccount,
        Redeem,
        Title,
        ExecUrl,
        Unknown,
    };

    void updateType(std::string_view keyword);

    std::string url;  // of an ExecUrl entry
    kType type = kType::Unknown;
    std::string imageName;
};

// In the file's order; none when it can't be read.
std::vector<MenuSceneContentData> loadMenuContent();
