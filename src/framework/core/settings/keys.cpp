#include "framework/core/settings/keys.h"

#include "framework/core/settings/service_settings.h"

namespace tamselBase::settings {

std::string keyText(std::string_view name) {
    if (const std::string& set = serviceSettings().key(name); !set.empty()) return set;
    if (name == "resource") return "60317425";
    if (name == "network" || name == "database" || name == "resource_network")
        return "plumtreeharborcandlewick";
    return {};
}

}  // namespace tamselBase::settings
