// The folders in which the game and its server find their files.
#pragma once

#include <cstdlib>
#include <filesystem>

namespace tamselBase::settings {

// Returns the folder of the running program. The build also puts the settings and the content there.
inline std::filesystem::path programFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}

// Returns the default folder for the data of the simulated phones and the server. Program options can
// override it.
inline std::filesystem::path userDataFolder() {
    using Path = std::filesystem::path;
    const char* const data = std::getenv("XDG_DATA_HOME");
    const char* const home = std::getenv("HOME");
    return (data && *data ? Path(data) : Path(home ? home : ".") / ".local/share") / "tamsel";
}

}  // namespace tamselBase::settings
