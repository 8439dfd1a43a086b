// What the phone's store sells: the very table from which the server lists its goods.
#pragma once

#include <filesystem>
#include <vector>

#include "phone/device/profile.h"
#include "phone/device/store.h"

namespace game {

// From the folder of the server's tables, in the phone's language and currency. None, with a log line, when
// the table cannot be read.
std::vector<phone::device::Product> readGoods(const std::filesystem::path& tables,
                                              const phone::device::Profile& profile);

}  // namespace game
