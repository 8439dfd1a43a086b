#include "client/base/game_data.h"

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <vector>

#include "framework/core/settings/service_settings.h"

using tamselBase::settings::serviceSettings;

namespace {

constexpr int kFirstEnvironment = 2;
constexpr int kLastEnvironment = 7;

bool choose(int& host, int index) {
    if (index < 1 || index > GameData::kHostCount) return false;
    host = index;
    return true;
}

// Wraps around to the first host if there are fewer than kHostCount.
const std::string& numbered(const std::vector<std::string>& hosts, int index, const char* setting) {
    if (hosts.empty())
        throw std::runtime_error("missing setting \"" + std::string(setting) + "\" in service.settings");
    return hosts[static_cast<std::size_t>(index - 1) % hosts.size()];
}

}  // namespace

GameData* GameData::getInstance() {
    static GameData instance;
    return &instance;
}

bool GameData::changeEnvironment(int type) {
    return type >= kFirstEnvironment && type <= kLastEnvironment && changeHostServerPLM(1);
}

bool GameData::changeHostServerPLM(int index) {
    return choose(appHost_, index);
}

bool GameData::changeHostPlatformPLM(int index) {
    return choose(platformHost_, index);
}

const std::string& GameData::getAppHostName() const {
    return numbered(serviceSettings().gameHosts, appHost_, "game_host");
}

const std::string& GameData::getPlatformHostName() const {
    return numbered(serviceSettings().platformUrls, platformHost_, "platform_url");
}

void GameData::setUserId(std::string_view text) {
    userIdText_ = text;
    userId_ = std::strtoull(userIdText_.c_str(), nullptr, 10);
}

int GameData::createUrl(char* out, std::size_t size, const char* scheme, const char* host, const char* path,
                        ...) {
    va_list arguments;
    va_start(arguments, path);
    const int length = createUrlV(out, size, scheme, host, path, arguments);
    va_end(arguments);
    return length;
}

int GameData::createUrlV(char* out, std::size_t size, const char* scheme, const char* host, const char* path,
                         va_list arguments) {
    const std::string format = std::string(scheme) + "://" + host + (*path == '/' ? "" : "/") + path;
    return std::vsnprintf(out, size, format.c_str(), arguments);
}
