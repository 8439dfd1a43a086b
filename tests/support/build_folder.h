// Tests, programs and the built content lie side by side.
#pragma once

#include <filesystem>

inline std::filesystem::path buildFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}
