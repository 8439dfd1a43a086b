// What the archive pool does with the files beside its volumes and in the disk cache.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace tamselBase::util::GNP {

bool isRegularFile(const std::string& path);
bool isFolder(const std::string& path);

// A file or an asset, whole. Nothing when it can't be opened or read.
std::optional<std::vector<std::uint8_t>> readWholeFile(const std::string& path);

// Under the name with this extension first, so that a failed write leaves the old file whole. 0 or a failure
// code.
inline constexpr const char* kUnfinishedExtension = ".new";
int writeWholeFile(const std::string& path, std::span<const std::uint8_t> bytes);

// The source may be an asset. A failed copy leaves no destination behind.
int copyFile(const std::string& from, const std::string& to);

// Renames over what is there.
bool moveFile(const std::string& from, const std::string& to);

// The names of the regular files in a folder.
std::vector<std::string> filesIn(const std::string& folder);

// Deletes the regular files of a folder and of the folders in it; the folders stay.
void emptyFolder(const std::string& folder);

// A name that no other file of the folder has.
std::string newTemporaryPath(const std::string& folder);
bool isTemporaryFile(const std::string& name);

}  // namespace tamselBase::util::GNP
