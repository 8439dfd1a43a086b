// Content that links to the game's server does not name it, since only the service settings know its hosts:
// it says "https://{game_host}/invite".
#pragma once

#include <string>
#include <string_view>

#include "framework/core/settings/service_settings.h"

inline constexpr std::string_view kGameHostPlaceholder = "{game_host}";

// With the first of the hosts in the place of the mark.
inline std::string withGameHost(std::string text) {
    if (const std::size_t place = text.find(kGameHostPlaceholder); place != std::string::npos)
        text.replace(place, kGameHostPlaceholder.size(),
                     tamselBase::settings::serviceSettings().gameHosts.at(0));
    return text;
}
