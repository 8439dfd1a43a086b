// Whole files, with what went wrong as an exception that names the file.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace pack {

std::string readFile(const std::filesystem::path& path);
// Makes its folder too. The file is there whole or not at all, even while others read or write it.
void writeFile(const std::filesystem::path& path, const std::string& bytes);

// What lies directly in the folder, in the order of the names, without hidden files. Nothing if there is no
// such folder.
std::vector<std::filesystem::path> entriesOf(const std::filesystem::path& folder);

}  // namespace pack
