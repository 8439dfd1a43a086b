#include "server/rewards/rewards.h"

#include <array>

#include "server/quests/stages.h"
#include "server/units/units.h"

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

    CREATE TABLE deeds (
        player_id INTEGER NOT NULL REFERENCES players,
        counter   TEXT NOT NULL,  -- as the goals of the missions name it
        count     INTEGER NOT NULL,
        PRIMARY KEY (player_id, counter));
)";

// In the order of Deed.
constexpr std::array kDeedCounters{"decks_saved", "skills_equipped", "upgrades", "evolutions", "units_sold"};

}  // namespace

Json grant(World& world, Id player, Json thing) {
    const Id content = thing["content_id"].integer();
    if (thing["content_type"] == "EvolutionItem") {
        units::giveEvolutionItems(world, player, content, 1);
    } else if (thing["content_type"] == "StageTicket") {
        quests::giveTickets(world, player, content, 1);
    } else {
        thing.set("is_new", !world.db.has("SELECT 1 FROM units WHERE player_id = ? AND card_id = ?",
                                          {player, content}));
        thing.set("id", units::give(world, player, content));
    }
    return thing;
}

void count(World& world, Id player, Deed deed, int times) {
    world.db.run("INSERT INTO deeds VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET count = count + ?3",
                 {player, kDeedCounters.at(std::size_t(deed)), times});
}

Domain domain() {
    return {kTables};
}

}  // namespace server::rewards
