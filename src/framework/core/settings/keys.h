// Texts of the keys that game, archive writer and local server share. A line "key.network = ..." in the
// service settings replaces one. Never log or show them.
#pragma once

#include <string>
#include <string_view>

namespace tamselBase::settings {

// "network" (requests before a session has its own key), "database" (rows of the local database),
// "resource_network", "resource" (members of the resource archives, 8 digits). Empty for any other name.
std::string keyText(std::string_view name);

}  // namespace tamselBase::settings
