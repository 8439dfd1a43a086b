// The address of the game's server, its few pages that are no operations of the API, and the pieces of which
// ZQAPIManager makes those that are. Nothing is cached: a change of host counts at once. GL thread.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

class URLManager {
public:
    URLManager() = delete;

    // Without a "/" at the end.
    static std::string getAppHostBaseURL();
    static std::string getMaintenanceJSONURL();
    // The same for every language.
    static std::string getResourceListURL();
    static std::string getCheatURL();
    static std::string getFOXStartupURL();

    // As printf, cut to 1023 characters.
    static std::string createURLFragments(const char* format, ...) __attribute__((format(printf, 1, 2)));
    static std::string createChallengesURL(std::uint64_t stageId, std::uint64_t questId,
                                           std::uint64_t challengeId);
    static std::string finalizeURL(std::string_view base, std::string_view path = {});
    // See GameData::createUrl.
    static int createUrl(char* buffer, std::size_t size, const char* scheme, const char* host,
                         const char* path, ...);
};
