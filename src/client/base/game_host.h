// A placeholder for the game server's host, used in content such as "https://{game_host}/invite". The real
// host is only in the service settings.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/settings/service_settings.h"

inline constexpr std::string_view kGameHostPlaceholder = "{game_host}";

// Replaces the placeholder with the first game host from the service settings.
inline std::string withGameHost(std::string text) {
    if (const std::size_t place = text.find(kGameHostPlaceholder); place != std::string::npos)
        text.replace(place, kGameHostPlaceholder.size(),
                     tamselBase::settings::serviceSettings().gameHosts.at(0));
    return text;
}
