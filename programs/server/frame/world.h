// Everything that outlasts a request: state, content, clock, switches. Rules take it as their first argument.
// One lock of the service guards it, so a handler never meets another.
#pragma once

#include <algorithm>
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
    // Games that downloaded before it go back to the title; 0: none. A time ahead of the clock, which may
    // have been set back, would send them there for ever.
    Seconds requiredReload() const {
        return std::max(contentChangedAt <= now() ? contentChangedAt : 0, switches[Switch::requiredReload]);
    }

    const tamselBase::settings::ServiceSettings& settings;
    const std::filesystem::path folder;  // of the state
    Database& db;
    Containers& containers;
    MasterData& master;
    Broker* broker = nullptr;  // null when the server was started without
    Clock clock = {};
    Switches switches = {};
    Seconds contentChangedAt = 0;  // 0: not since the state began
};

}  // namespace server
