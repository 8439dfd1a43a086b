// Everything that outlasts a request: state, content, clock, switches. Rules take it as their first argument.
// One lock of the service guards it, so a handler never meets another.
#pragma once

#include <cstdint>
#include <filesystem>

#include "framework/core/settings/service_settings.h"
#include "server/frame/clock.h"
#include "server/frame/database.h"
#include "server/frame/master_data.h"
#include "server/frame/switches.h"

namespace server {

class Broker;

using Id = std::int64_t;  // of a row; a player's is his user code

struct World {
    Seconds now() const { return clock.now(); }

    const tamselBase::settings::ServiceSettings& settings;
    const std::filesystem::path folder;  // of the state
    Database& db;
    Containers& containers;
    MasterData& master;
    Broker* broker = nullptr;  // null when the server was started without
    Clock clock = {};
    Switches switches = {};
};

}  // namespace server
