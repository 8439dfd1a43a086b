// The files of a volume: finding its container, naming what lies beside it, and deleting all of it.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/archive/nty_pool_fso.h"
#include "framework/core/container/nty_reader.h"

namespace tamselBase::util::GNP::NtyPoolCommon {

// Side files, named after the container.
inline constexpr const char* kBurstIndexExtension = ".vbx";
inline constexpr const char* kStampExtension = ".Gemfile.lock";
inline constexpr const char* kPatchIndexExtension = ".yml";
inline constexpr const char* kPrivateFolderExtension = ".Gemfile";
inline constexpr const char* kSideFileExtension = ".vb";
inline constexpr const char* kJoinedSerialExtension = ".idx.erb";

// The file of a volume: a path, a name among the assets or in the cache folder, or a split file, which is
// joined into the cache folder.
int lookupPhysicalVolume(const char* name, std::string* out);

// Beside the container, or in the cache folder when its folder has no "/", like those among the assets.
void createSystemCacheFileName(const std::string& container, NtyPoolFSO* out, const char* extension);

// Deletes the container and its side files. An asset stays, and so does a file that is no container.
int destroyPhysicalVolume(const char* name);

// The file, or one of its name that came with the app. The index points into the buffer.
int loadBurstIndex(const std::string& file, Data::NtyReader::tagNTY_BURST_INDEX_IN* out,
                   std::vector<std::uint8_t>* buffer);
// Writes the file unless the reader has just used it.
int saveBurstIndex(const std::string& file, const Data::NtyReader& reader, bool fromAssets);

}  // namespace tamselBase::util::GNP::NtyPoolCommon
