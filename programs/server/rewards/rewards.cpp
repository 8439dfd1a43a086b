#include "server/rewards/rewards.h"

namespace server::rewards {

namespace {

constexpr std::string_view kTables = R"(
    CREATE TABLE gifts (
        id           INTEGER PRIMARY KEY AUTOINCREMENT,
        player_id    INTEGER NOT NULL REFERENCES players,
        title        TEXT NOT NULL,
        message      TEXT NOT NULL,
        kind         INTEGER NOT NULL,  -- 4 premium points, 5 friend points, 6 coins, 7 a ticket
        content_id   INTEGER NOT NULL DEFAULT 0,
        quantity     INTEGER NOT NULL,
        reception_at INTEGER NOT NULL,
        received_at  INTEGER NOT NULL DEFAULT 0);  -- 0: it waits
    CREATE INDEX gifts_of_player ON gifts (player_id, received_at);

    -- Those that a player has been given.
    CREATE TABLE missions (
        player_id   INTEGER NOT NULL REFERENCES players,
        mission_id  INTEGER NOT NULL,
        is_review   BOOLEAN NOT NULL DEFAULT FALSE,  -- asks for a review in the store
        progress    INTEGER NOT NULL DEFAULT 0,
        reward_step INTEGER NOT NULL DEFAULT 0,      -- 0 open, 1 its reward waits, 2 taken
        PRIMARY KEY (player_id, mission_id));
)";

}  // namespace

Domain domain() {
    return {kTables};
}

}  // namespace server::rewards
