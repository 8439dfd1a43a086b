// The addresses of the game's services, and the keys for accessing them. All programs read them from
// content/service.settings, which the build copies to the programs' folder.
//
// The file has one "name = value" per line. Lines that start with "#" are comments. Game hosts, platform URLs
// and platform markers can be repeated to form a list. Relative paths are relative to the folder of the
// settings file.
//
//     game_host = game-1.localhost:8443
//     certificate_authority = certificates/authority.pem
//     key.network = ...
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace tamselBase::settings {

struct ServiceSettings {
    // Host names with optional ports, in the order in which the game tries them.
    std::vector<std::string> gameHosts;
    // Base URLs of the publisher's platform. Each ends with a "/".
    std::vector<std::string> platformUrls;
    // Requests whose URL contains one of these strings go to the platform instead of the game server.
    std::vector<std::string> platformMarkers;
    // Host name and optional port of the message broker for multiplayer rooms.
    std::string broker;
    // Path of a PEM file with the trusted certificate authorities. If empty, the system's authorities are
    // used.
    std::string certificateAuthority;
    // The keys by name, without the "key." prefix used in the file. Never log or display them.
    std::map<std::string, std::string, std::less<>> keys;

    // Throws std::runtime_error if there is no such key.
    const std::string& key(std::string_view name) const;

    // Throw std::runtime_error on failure. The message names the file and, for an unknown setting, the line.
    static ServiceSettings load(const std::filesystem::path& file);
    static ServiceSettings parse(std::string_view text, const std::filesystem::path& folder = {},
                                 std::string_view source = "service settings");
};

// Returns the settings of this process. The first call loads the file and may throw, like `load`.
const ServiceSettings& serviceSettings();
// Replaces the settings of this process, for tests and for loading a different settings file. Don't call this
// while other threads are running.
void setServiceSettings(ServiceSettings settings);

}  // namespace tamselBase::settings
