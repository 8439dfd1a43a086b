// Game sessions. A player has one session at a time, with its own encryption key. The database stores only a
// digest of the session's ID and a salt. The key is derived from the salt and the ID that the client sends.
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

// Opens a session and ends the player's previous one.
Session openSession(Database& db, Id player);
std::optional<Session> findSession(Database& db, std::string_view id);
void endSession(Database& db, Id player);

}  // namespace server
