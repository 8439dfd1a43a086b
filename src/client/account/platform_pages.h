// The web pages of the publisher's platform, on the host that the game talks to. GL thread.
#pragma once

#include <string>
#include <string_view>

#include "client/base/game_data.h"

namespace plm {

inline constexpr const char* kContactPage = "contact";
inline constexpr const char* kRecoveryPage = "account/recovery";  // of a lost password
inline constexpr const char* kTiePage = "account/tie";

inline std::string addressOf(const char* page) {
    return GameData::getInstance()->getPlatformHostName() + page;
}

// The host's address ends with a "/", so a longer name that begins like it does not pass.
inline bool isOwnPage(std::string_view address) {
    return address.starts_with("https://") && address.starts_with(addressOf(""));
}

}  // namespace plm
