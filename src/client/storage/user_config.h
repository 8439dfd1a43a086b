// The player's settings on this device and two choices of servers, in the engine's settings store; not
// enciphered. A setter writes the store to disk when `save` says so; else that waits for saveConfig, which
// the app calls when it goes to the background. GL thread.
#pragma once

#include <string>

namespace engine {
class SettingsStore;
}

class UserConfig {
public:
    UserConfig() = delete;

    // Binds the store; the first getter or setter does so, too.
    static void init();
    static void saveConfig();

    // Gains: 1 is full volume. That of the effects is also that of voices and jingles.
    static float getBgmVolume();
    static void setBgmVolume(float volume, bool save);
    static float getSeVolume();
    static void setSeVolume(float volume, bool save);

    static bool getVibration();
    static void setVibration(bool enabled, bool save);
    static bool getNotification();
    static void setNotification(bool wanted, bool save);
    // The push token as last registered, else kNoToken.
    static constexpr const char* kNoToken = "NoTokenFound";
    static std::string getNotificationToken();
    static void setNotificationToken(const std::string& token, bool save);

    // Which host of the publisher's platform, and which game server, the start has come to.
    static int getPLMHost();
    static void setPLMHost(int index, bool save);
    static int getEnvironment();
    static void setEnvironment(int environment, bool save);

    static int getSlideNumber();
    static void setSlideNumber(int number, bool save);
    static int getTuteeSlideNumber();
    static void setTuteeSlideNumber(int number, bool save);

private:
    static engine::SettingsStore& store();

    static engine::SettingsStore* spConfig;
};
