#include "server/rooms/rooms.h"

namespace server::rooms {

namespace {

constexpr std::string_view kTables = R"(
    CREATE TABLE rooms (
        id            TEXT PRIMARY KEY,
        host_id       INTEGER NOT NULL REFERENCES players,
        quest_id      INTEGER NOT NULL,
        is_special    BOOLEAN NOT NULL,
        cost          INTEGER,  -- the stamina that its host was asked for; older rooms have none
        latitude      REAL NOT NULL,  -- of the middle of the host's mesh
        longitude     REAL NOT NULL,
        watchword     TEXT,
        friendly_only BOOLEAN NOT NULL,          -- joined by a link, never listed
        status        TEXT NOT NULL DEFAULT '',  -- then 'prepared', 'started'; or 'closed'
        topic         TEXT NOT NULL UNIQUE,      -- never used twice
        updated_at    INTEGER NOT NULL);

    -- The host first. Until he has left, a member has a login at the broker.
    CREATE TABLE room_members (
        id        INTEGER PRIMARY KEY AUTOINCREMENT,
        room_id   TEXT NOT NULL REFERENCES rooms,
        player_id INTEGER NOT NULL REFERENCES players,
        deck_id   INTEGER NOT NULL,
        has_left  BOOLEAN NOT NULL DEFAULT FALSE,
        seen_at   INTEGER NOT NULL DEFAULT 0,  -- when his game last asked about the room
        UNIQUE (room_id, player_id));
    CREATE INDEX present_members ON room_members (player_id) WHERE NOT has_left;

    -- Who has won a battle with whom.
    CREATE TABLE companions (
        player_id INTEGER NOT NULL REFERENCES players,
        other_id  INTEGER NOT NULL REFERENCES players,
        PRIMARY KEY (player_id, other_id));
)";

// Their keys went with the run that made them, so nobody could join them any more.
void closeWaitingRooms(World& world) {
    world.db.run("UPDATE rooms SET status = 'closed' WHERE status = ''");
}

}  // namespace

Domain domain() {
    return {kTables, joined({kLobbyRoutes, kBattleRoutes}), closeWaitingRooms};
}

}  // namespace server::rooms
