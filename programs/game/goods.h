// The products in the phone's store, read from the same table as the server's list of products.
#pragma once

#include <filesystem>
#include <vector>

#include "phone/device/profile.h"
#include "phone/device/store.h"

namespace game {

// Reads the products from `tables`, the folder with the server's tables. Texts and prices are in the phone's
// language and currency. If the table can't be read, logs an error and returns an empty list.
std::vector<phone::device::Product> readGoods(const std::filesystem::path& tables,
                                              const phone::device::Profile& profile);

}  // namespace game
