// The environment in which the game runs: its database file, the game server and publisher platform that it
// talks to (one of those in the service settings), and who the player is there. GL thread.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

class GameData {
public:
    // Hosts of either kind are numbered from 1 to this.
    static constexpr int kHostCount = 3;

    static GameData* getInstance();
    virtual ~GameData() = default;

    // Each gives false, and changes nothing, for a value that it does not know.
    bool changeEnvironment(int type);  // 2 to 7, which all lead to the first game host
    bool changeHostServerPLM(int index);
    bool changeHostPlatformPLM(int index);

    const char* getDatabaseName() const { return "plmdb"; }
    // Without scheme and slash.
    const std::string& getAppHostName() const;
    // With scheme and a "/" at the end.
    const std::string& getPlatformHostName() const;

    // As the session's reply has it. Empty and 0 before.
    void setUserId(std::string_view text);
    const std::string& getUserIdText() const { return userIdText_; }
    std::uint64_t getUserId() const { return userId_; }

    // "scheme://host/path", where the path is a printf format for the arguments. Results as those of
    // snprintf.
    static int createUrl(char* out, std::size_t size, const char* scheme, const char* host, const char* path,
                         ...);
    static int createUrlV(char* out, std::size_t size, const char* scheme, const char* host, const char* path,
                          va_list arguments);

private:
    std::string userIdText_;
    std::uint64_t userId_ = 0;
    int appHost_ = 1;
    int platformHost_ = 1;
};
