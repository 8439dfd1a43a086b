// The player's settings on this device, and the selected servers. Stored unencrypted in the engine's
// settings. The setters write to disk only if `save` is true. All other changes are saved when the app goes
// to the background. GL thread only.
#pragma once

#include <string>

namespace engine {
class SettingsStore;
}

class UserConfig {
public:
    UserConfig() = delete;

    // Opens the engine's settings store. The first getter or setter does this automatically.
    static void init();
    static void saveConfig();

    // Volumes, where 1 is full volume. The sound effect volume also applies to voices and jingles.
    static float getBgmVolume();
    static void setBgmVolume(float volume, bool save);
    static float getSeVolume();
    static void setSeVolume(float volume, bool save);

    static bool getVibration();
    static void setVibration(bool enabled, bool save);
    static bool getNotification();
    static void setNotification(bool wanted, bool save);
    // The push token that was last registered, or kNoToken if there is none.
    static constexpr const char* kNoToken = "NoTokenFound";
    static std::string getNotificationToken();
    static void setNotificationToken(const std::string& token, bool save);

    // Indices of the selected platform host and of the selected game server.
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
