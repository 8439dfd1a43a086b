// Where the game and its server find their files on this machine.
#pragma once

#include <cstdlib>
#include <filesystem>

namespace tamselBase::settings {

// The build puts the settings and the content beside the programs.
inline std::filesystem::path programFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}

// Holds the players' phones and the server's state, unless an option names another.
inline std::filesystem::path userDataFolder() {
    using Path = std::filesystem::path;
    const char* const data = std::getenv("XDG_DATA_HOME");
    const char* const home = std::getenv("HOME");
    return (data && *data ? Path(data) : Path(home ? home : ".") / ".local/share") / "tamsel";
}

}  // namespace tamselBase::settings
