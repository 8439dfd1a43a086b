// Reads master data. Each type of data is downloaded to its own folder in the cache folder and attached to
// the archive pool. The folder is used only to list the files, which are then read by name through the pool.
#pragma once

#include <functional>
#include <string>

#include "client/base/json.h"

// Called once per valid file, in the same order on every device.
using MasterFileHandler = std::function<void(JSON::Value root)>;

// Reads a folder of containers with a single file each. A container is named after its file, for example
// "item_10.json.nty". `folder` has the form "/container/master_card_level/". Does nothing if the folder is
// missing.
void readMasterData(const std::string& folder, const MasterFileHandler& handler);
// Reads a folder of containers with many files each.
void readMasterContainers(const std::string& folder, const MasterFileHandler& handler);
