// The environment of a test server: a folder, two ports, settings with these ports, and small content.
// `LocalServer` creates its own, so only tests that start the server themselves need this class.
#pragma once

#include <string>
#include <vector>

#include "framework/core/settings/service_settings.h"
#include "support/reserved_port.h"
#include "support/temporary_folder.h"

struct ServerHome {
    explicit ServerHome(bool withSmallContent = true);

    // Returns the command line that starts the server with this folder and these settings.
    std::vector<std::string> command() const;

    const TemporaryFolder folder;
    const ReservedPort port, brokerPort;
    const std::string settingsFile, state, content;
    const tamselBase::settings::ServiceSettings settings;
};
