// Master data are downloaded into folders below the cache folder, one for each kind, and attached to the
// archive pool. A folder tells which files there are; they are read by name, through the pool.
#pragma once

#include <functional>
#include <string>

#include "client/base/json.h"

// Gets the root of each file that parses, once, and in the same order on every device.
using MasterFileHandler = std::function<void(JSON::Value root)>;

// For a folder whose containers hold one file each and are named after it: "item_10.json.nty". The folder is
// given as "/container/master_card_level/"; when it is missing, nothing is read.
void readMasterData(const std::string& folder, const MasterFileHandler& handler);
// For a folder whose containers hold many.
void readMasterContainers(const std::string& folder, const MasterFileHandler& handler);
