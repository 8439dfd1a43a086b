#include "server/rooms/rooms.h"

namespace server::rooms {

namespace {

constexpr std::string_view kTables = R"(
    CREATE TABLE rooms (
        id            TEXT PRIMARY KEY,
        host_id       INTEGER NOT NULL REFERENCES players,
        quest_id      INTEGER NOT NULL,
        is_special    BOOLEAN NOT NULL,
        latitude      REAL NOT NULL,
        longitude     REAL NOT NULL,
        watchword     TEXT,
        friendly_only BOOLEAN NOT NULL,          -- joined by a link, never listed
        status        TEXT NOT NULL DEFAULT '',  -- then 'prepared', 'started', 'closed'
        topic         TEXT NOT NULL UNIQUE,      -- never used twice
        updated_at    INTEGER NOT NULL);

    -- The host first.
    CREATE TABLE room_members (
        id        INTEGER PRIMARY KEY AUTOINCREMENT,
        room_id   TEXT NOT NULL REFERENCES rooms,
        player_id INTEGER NOT NULL REFERENCES players,
        deck_id   INTEGER NOT NULL,
        has_left  BOOLEAN NOT NULL DEFAULT FALSE,
        UNIQUE (room_id, player_id));
)";

}  // namespace

Domain domain() {
    return {kTables};
}

}  // namespace server::rooms
