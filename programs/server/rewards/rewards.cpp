#include "server/rewards/rewards.h"

#include <array>

#include "server/players/players.h"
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
        title_th     TEXT,
        message_th   TEXT,
        kind         INTEGER NOT NULL,  -- 4 premium points, 5 friend points, 6 coins, 7 a ticket
        content_id   INTEGER NOT NULL DEFAULT 0,
        quantity     INTEGER NOT NULL,
        reception_at INTEGER NOT NULL,
        received_at  INTEGER NOT NULL DEFAULT 0);  -- 0: it waits
    CREATE INDEX gifts_of_player ON gifts (player_id, received_at);

    -- Only what no counter tells: a reward that is taken, a review that is written.
    CREATE TABLE missions (
        player_id   INTEGER NOT NULL REFERENCES players,
        mission_id  INTEGER NOT NULL,
        reward_step INTEGER NOT NULL DEFAULT 0,  -- 1 its reward waits, 2 taken
        PRIMARY KEY (player_id, mission_id));

    CREATE TABLE deeds (
        player_id INTEGER NOT NULL REFERENCES players,
        counter   TEXT NOT NULL,  -- as the goals of the missions name it
        count     INTEGER NOT NULL,
        PRIMARY KEY (player_id, counter));
)";

// In the order of Deed.
constexpr std::array kDeedCounters{"decks_saved", "skills_equipped", "upgrades",
                                   "evolutions",  "units_sold",      "friends"};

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

bool credit(World& world, Id player, std::int64_t kind, std::int64_t quantity) {
    using enum players::Currency;
    constexpr std::array kCurrencies{premium, friendPoints, coins};
    const std::int64_t index = kind - kPremiumPointsKind;
    if (index < 0 || index >= std::ssize(kCurrencies)) return false;
    players::credit(world, player, kCurrencies[std::size_t(index)], quantity);
    return true;
}

void count(World& world, Id player, Deed deed, int times) {
    world.db.run("INSERT INTO deeds VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET count = count + ?3",
                 {player, kDeedCounters.at(std::size_t(deed)), times});
}

Domain domain() {
    return {kTables, joined({kGiftRoutes, kMissionRoutes})};
}

}  // namespace server::rewards
