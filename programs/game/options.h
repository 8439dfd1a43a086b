// What can be asked of the program when it starts.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "phone/device/profile.h"

namespace game {

struct Options {
    std::filesystem::path profile;  // folder
    bool help = false, window = true, driven = false;
    std::optional<std::filesystem::path> settings;  // file
    std::optional<std::pair<int, int>> size;        // pixels
    std::optional<std::string> language, link;
    std::optional<phone::device::Position> position;
    std::optional<int> logLevel;

    // These hold for this start and are kept in no file.
    void applyTo(phone::device::Profile& profile) const;
};

// Throws std::runtime_error with a sentence for the player.
Options readOptions(const std::vector<std::string>& arguments);

std::string helpText();

}  // namespace game
