// Makes the products of a catalogue, on all cores, and only those whose sources have changed.
#pragma once

#include <filesystem>

#include "pack/cache.h"
#include "pack/catalogue.h"

namespace pack {

// `record` is the file that remembers what the last run wrote into `folder`: what is no longer in the
// catalogue is removed, and nothing else is touched. The result is the number of files written.
int build(const Catalogue& catalogue, const std::filesystem::path& folder,
          const std::filesystem::path& record, const Cache& cache);

// Mistakes name the asset.
std::string make(const Asset& asset, const Cache& cache);

}  // namespace pack
