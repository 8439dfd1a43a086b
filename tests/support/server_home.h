// All that a server of a test stands on: a folder, two ports, the house's settings with those ports in them,
// and small content. LocalServer has one; only who starts a server in another way needs this.
#pragma once

#include <string>
#include <vector>

#include "framework/core/settings/service_settings.h"
#include "support/reserved_port.h"
#include "support/temporary_folder.h"

struct ServerHome {
    explicit ServerHome(bool withSmallContent = true);

    // The program and the options that tell it of all this.
    std::vector<std::string> command() const;

    const TemporaryFolder folder;
    const ReservedPort port, brokerPort;
    const std::string settingsFile, state, content;
    const tamselBase::settings::ServiceSettings settings;
};
