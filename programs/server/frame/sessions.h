// Game sessions: a player has one at a time, and it brings the key of his envelopes. The state holds neither
// id nor key; both can be checked and made again only by whoever sends the id.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "server/frame/world.h"

namespace server {

struct Session {
    Id player;
    std::string id, key;
};

extern const std::string_view kSessionTables;

// Ends the player's older one.
Session openSession(Database& db, Id player);
std::optional<Session> findSession(Database& db, std::string_view id);
void endSession(Database& db, Id player);

}  // namespace server
