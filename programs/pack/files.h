// Functions that read and write complete files. Their exceptions name the file.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace pack {

std::string readFile(const std::filesystem::path& path);
// Writes the file atomically, so that other programs never see an incomplete one. Creates its folder if
// necessary.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

// Returns the files and folders directly inside `folder`, sorted by name. Hidden ones are skipped. Returns an
// empty list if `folder` doesn't exist.
std::vector<std::filesystem::path> entriesOf(const std::filesystem::path& folder);

}  // namespace pack
