// One player's phone: a folder with everything that stays over restarts, and the facts that the phone tells
// about itself. Several profiles run side by side, each in a process of its own.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace phone::device {

struct Position {  // degrees
    double latitude = 13.7708;
    double longitude = 100.5156;
};

struct Profile {
    std::filesystem::path folder;
    std::filesystem::path assets;  // folder of the application's assets; not stored

    int width = 640;  // pixels of the phone's glass; a window that shows it may have others
    int height = 1136;
    std::string language = "en";
    std::string osVersion = "8.1.0";
    int osVersionCode = 27;
    std::string model = "Desktop";
    std::string androidId;  // 16 hex digits, made once
    std::string versionName = "1.0.0";
    std::string versionCode = "1";
    std::string country = "TH";
    std::string currency = "THB";
    std::string timeZone = "ICT-7";         // as in the TZ variable; empty = the machine's own
    std::optional<std::string> pushToken;   // made once; none = the phone gives no token
    std::optional<std::int64_t> freeSpace;  // bytes; none = what the disk has
    Position position;
    std::optional<std::string> launchLink;  // not stored
    std::optional<int> logLevel;  // of the game's lines, kept after its start; none = as the game sets it
    bool opensBrowser = false;    // the desk's own; else the phone shows what it opens
    std::string facebookUser;     // made once
    std::set<std::string> facebookPermissions;    // granted earlier; empty = not logged in
    std::map<std::string, std::string> settings;  // of the programs around the phone

    std::filesystem::path files() const { return folder / "files"; }
    std::filesystem::path store() const { return folder / "store.json"; }

    // False, with a log line, when it cannot be written.
    bool save() const;
};

// Reads the folder's "profile.json"; what it lacks keeps its default. Makes folder and file when missing.
Profile loadProfile(const std::filesystem::path& folder);

// Whole or not at all, also when the program ends or the power goes in the middle. Waits for the disk.
bool writeFile(const std::filesystem::path& path, const std::string& text);

}  // namespace phone::device
