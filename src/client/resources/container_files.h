// The downloaded containers as files: where they lie, what they may be called, how they are found and
// written.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

inline constexpr std::string_view kContainerExtension = ".nty";
// Below the cache folder. Each type has a folder of its name in it.
inline constexpr const char* kContainerFolder = "/container/";

// The sub-folder begins with "/".
std::string inCacheFolder(std::string_view subFolder);
// What follows the last "/"; the whole text when there is none.
std::string baseName(std::string_view path);
// One plain file name with the ending. Nothing else that a server sends becomes part of a path.
bool isContainerName(std::string_view name);

// Whole paths of the containers in the folder and all below it, in the order of their names.
std::vector<std::string> findNettyContainer(const std::string& folder);

// Makes its folder. The file appears whole or not at all, whenever the app is ended.
bool writeContainerFile(const std::string& path, std::span<const std::uint8_t> bytes);
// Deletes what interrupted writes left behind, in the folder and all below it.
void removeUnfinishedContainers(const std::string& folder);
