// What the phone's store sells: the very table from which the server lists its goods.
#pragma once

#include <filesystem>
#include <vector>

#include "phone/device/profile.h"
#include "phone/device/store.h"

namespace game {

// In the phone's language and currency. None, with a log line, when the file cannot be read.
std::vector<phone::device::Product> readGoods(const std::filesystem::path& file,
                                              const phone::device::Profile& profile);

}  // namespace game
