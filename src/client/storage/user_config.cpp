#include "client/storage/user_config.h"

#include "engine/base/settings_store.h"

namespace {

constexpr const char* kBgmVolume = "bgmVolume";
constexpr const char* kSeVolume = "seVolume";
constexpr const char* kVibration = "vibrationEnabled";
constexpr const char* kNotification = "notificationSending";
constexpr const char* kNotificationToken = "notificationToken";
constexpr const char* kPLMHost = "plmhost";
constexpr const char* kEnvironment = "environment";
constexpr const char* kSlideNumber = "slide_number";
constexpr const char* kTuteeSlideNumber = "tutee_slide_number";

constexpr float kFullVolume = 1;

}  // namespace

engine::SettingsStore* UserConfig::spConfig = nullptr;

void UserConfig::init() {
    if (!spConfig) spConfig = &engine::SettingsStore::shared();
}

engine::SettingsStore& UserConfig::store() {
    init();
    return *spConfig;
}

void UserConfig::saveConfig() {
    if (spConfig) spConfig->flush();
}

float UserConfig::getBgmVolume() {
    return store().getFloat(kBgmVolume, kFullVolume);
}
void UserConfig::setBgmVolume(float volume, bool save) {
    store().setFloat(kBgmVolume, volume);
    if (save) saveConfig();
}

float UserConfig::getSeVolume() {
    return store().getFloat(kSeVolume, kFullVolume);
}
void UserConfig::setSeVolume(float volume, bool save) {
    store().setFloat(kSeVolume, volume);
    if (save) saveConfig();
}

bool UserConfig::getVibration() {
    return store().getBool(kVibration, false);
}
void UserConfig::setVibration(bool enabled, bool save) {
    store().setBool(kVibration, enabled);
    if (save) saveConfig();
}

bool UserConfig::getNotification() {
    return store().getBool(kNotification, true);
}
void UserConfig::setNotification(bool wanted, bool save) {
    store().setBool(kNotification, wanted);
    if (save) saveConfig();
}

std::string UserConfig::getNotificationToken() {
    return store().getString(kNotificationToken, kNoToken);
}
void UserConfig::setNotificationToken(const std::string& token, bool save) {
    store().setString(kNotificationToken, token);
    if (save) saveConfig();
}

int UserConfig::getPLMHost() {
    return store().getInteger(kPLMHost, 0);
}
void UserConfig::setPLMHost(int index, bool save) {
    store().setInteger(kPLMHost, index);
    if (save) saveConfig();
}

int UserConfig::getEnvironment() {
    return store().getInteger(kEnvironment, 0);
}
void UserConfig::setEnvironment(int environment, bool save) {
    store().setInteger(kEnvironment, environment);
    if (save) saveConfig();
}

int UserConfig::getSlideNumber() {
    return store().getInteger(kSlideNumber, 0);
}
void UserConfig::setSlideNumber(int number, bool save) {
    store().setInteger(kSlideNumber, number);
    if (save) saveConfig();
}

int UserConfig::getTuteeSlideNumber() {
    return store().getInteger(kTuteeSlideNumber, 0);
}
void UserConfig::setTuteeSlideNumber(int number, bool save) {
    store().setInteger(kTuteeSlideNumber, number);
    if (save) saveConfig();
}
