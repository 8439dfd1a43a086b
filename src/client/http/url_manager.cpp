#include "client/http/url_manager.h"

#include <cinttypes>
#include <cstdarg>
#include <cstdio>

#include "client/base/game_data.h"

std::string URLManager::getAppHostBaseURL() {
    return "https://" + GameData::getInstance()->getAppHostName();
}

std::string URLManager::getMaintenanceJSONURL() {
    return finalizeURL(getAppHostBaseURL(), "/system/maintenance.json");
}

std::string URLManager::getResourceListURL() {
    return finalizeURL(getAppHostBaseURL(), "/resource_list/item?locale=en");
}

std::string URLManager::getCheatURL() {
    return finalizeURL(getAppHostBaseURL(), "/cheat");
}

std::string URLManager::getFOXStartupURL() {
    return finalizeURL(getAppHostBaseURL(), "/startup");
}

std::string URLManager::createURLFragments(const char* format, ...) {
    constexpr std::size_t kMaxFragmentLength = 1023;
    char fragment[kMaxFragmentLength + 1] = "";
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(fragment, sizeof fragment, format, arguments);
    va_end(arguments);
    return fragment;
}

std::string URLManager::createChallengesURL(std::uint64_t stageId, std::uint64_t questId,
                                            std::uint64_t challengeId) {
    return createURLFragments("/stages/%" PRIu64 "/quests/%" PRIu64 "/challenges/%" PRIu64, stageId, questId,
                              challengeId);
}

std::string URLManager::finalizeURL(std::string_view base, std::string_view path) {
    return std::string(base).append(path);
}

int URLManager::createUrl(char* buffer, std::size_t size, const char* scheme, const char* host,
                          const char* path, ...) {
    va_list arguments;
    va_start(arguments, path);
    const int length = GameData::createUrlV(buffer, size, scheme, host, path, arguments);
    va_end(arguments);
    return length;
}
