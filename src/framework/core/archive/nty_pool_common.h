// Helper functions for the files of a volume: its container, and the side files that belong to it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/archive/nty_pool_fso.h"
#include "framework/core/container/nty_reader.h"

namespace tamselBase::util::GNP::NtyPoolCommon {

// Extensions of the side files, appended to the container's file name. The stamp file contains the
// container's identifier.
inline constexpr const char* kBurstIndexExtension = ".vbx";
inline constexpr const char* kStampExtension = ".Gemfile.lock";
inline constexpr const char* kPatchIndexExtension = ".yml";
inline constexpr const char* kPrivateFolderExtension = ".Gemfile";
inline constexpr const char* kSideFileExtension = ".vb";
inline constexpr const char* kJoinedSerialExtension = ".idx.erb";

// Finds the container of a volume. `name` is a path, or the name of a file in the assets or the cache folder.
// A split container is first joined into one file in the cache folder.
int lookupPhysicalVolume(const char* name, std::string* out);

// Builds the path of a side file: next to the container, or in the cache folder if the container is an asset.
void createSystemCacheFileName(const std::string& container, NtyPoolFSO* out, const char* extension);

// Deletes the container and its side files. The container itself is kept if it is an asset or isn't a valid
// container.
int destroyPhysicalVolume(const char* name);

// Reads a burst index from `file`, falling back to the asset with the same name. `out` points into `buffer`.
int loadBurstIndex(const std::string& file, Data::NtyReader::tagNTY_BURST_INDEX_IN* out,
                   std::vector<std::uint8_t>* buffer);
// Saves the burst index, unless the reader has just loaded it from the same file.
int saveBurstIndex(const std::string& file, const Data::NtyReader& reader, bool fromAssets);

}  // namespace tamselBase::util::GNP::NtyPoolCommon
