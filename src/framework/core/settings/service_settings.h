// Where the game's services live and with which keys they speak. All programs read both from one file,
// content/service.settings, of which the build puts a copy beside them; so they always agree.
//
// The file has one "name = value" a line, "#" starts a comment line. A name that stands more than once
// makes a list. Relative file names count from the file's own folder:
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
    // Host names with an optional port, in the order in which the game tries them.
    std::vector<std::string> gameHosts;
    // Base URLs of the publisher's platform, each with a "/" at its end.
    std::vector<std::string> platformUrls;
    // A URL that contains one of these goes to the platform, not to the game's server.
    std::vector<std::string> platformMarkers;
    // Message broker of the rooms: host with an optional port.
    std::string broker;
    // PEM file of the authorities whose servers are trusted; empty: those of the system.
    std::string certificateAuthority;
    // Key texts by name, without the "key." of the file. Never to be logged or shown.
    std::map<std::string, std::string, std::less<>> keys;

    // Throws std::runtime_error when there is none.
    const std::string& key(std::string_view name) const;

    // Both throw std::runtime_error, naming the file and the line that cannot be read.
    static ServiceSettings load(const std::filesystem::path& file);
    static ServiceSettings parse(std::string_view text, const std::filesystem::path& folder = {},
                                 std::string_view source = "service settings");
};

// What the process works with. The first call reads the file, and throws as load() does.
const ServiceSettings& serviceSettings();
// Takes the place of the file, for tests. Not while other threads run.
void setServiceSettings(ServiceSettings settings);

}  // namespace tamselBase::settings
