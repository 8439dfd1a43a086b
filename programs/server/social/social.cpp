#include "server/social/social.h"

#include "server/players/players.h"
#include "server/units/units.h"

namespace server::social {

namespace {

constexpr std::string_view kTables = R"(
    -- A friendship is two rows, one for each of them.
    CREATE TABLE friendships (
        id        INTEGER PRIMARY KEY AUTOINCREMENT,
        player_id INTEGER NOT NULL REFERENCES players,
        friend_id INTEGER NOT NULL REFERENCES players,
        UNIQUE (player_id, friend_id));

    CREATE TABLE friend_requests (
        id       INTEGER PRIMARY KEY AUTOINCREMENT,
        asked_id INTEGER NOT NULL REFERENCES players,
        asker_id INTEGER NOT NULL REFERENCES players,
        UNIQUE (asked_id, asker_id));
)";

constexpr int kFirstFriends = 3;
constexpr int kStrangersOffered = 12;
constexpr int kPointsForFriend = 10, kPointsForStranger = 5;

// ---- Rows of `players` as others see them

Json plateOf(World& world, const Json& player) {
    const Json leader = units::leaderOf(world, player["id"].integer());
    return {
        {"id", player["id"]},
        {"code", player["id"].dump()},
        {"level", player["level"]},
        {"nickname", player["nickname"]},
        {"comment", player["comment"]},
        {"leader_card",
         {{"card_id", leader["card_id"]}, {"level", leader["level"]}, {"luck_with_bonus", leader["luck"]}}},
        // The made-up ones were always here a few hours ago.
        {"last_accessed", player["is_made_up"].flag() ? world.now() - player["id"].integer() % kDay
                                                      : player["last_accessed"].integer()}};
}

Json::Array supportersOf(World& world, const Json::Array& players, bool areFriends) {
    Json::Array supporters;
    for (const Json& player : players) {
        const Json leader = units::leaderOf(world, player["id"].integer());
        const Json& card = world.master.card(leader["card_id"].integer());
        supporters.push_back(
            {{"user_id", player["id"]},
             {"nickname", player["nickname"]},
             {"country", player["country"]},
             {"level", player["level"]},
             {"friendly", areFriends},
             {"add_point", pointsForSupporter(areFriends)},
             {"card", units::recordOf(world, leader)
                          .set("active_skills", units::skillsOf(world, leader["id"].integer()))
                          .set("support_skill_id", card["support_skill_id"].integer())
                          .set("combo_skill_id", card["combo_skill_id"].integer())}});
    }
    return supporters;
}

Json::Array friendsOf(Call& call) {
    return call.db.rows(
        "SELECT friendships.id AS fellow_id, players.* FROM friendships JOIN players ON players.id = "
        "friend_id"
        " WHERE player_id = ? ORDER BY fellow_id",
        {call.player});
}

// ---- Routes

Json listFriends(Call& call) {
    Json::Array friends;
    for (const Json& player : friendsOf(call))
        friends.push_back({{"fellow_id", player["fellow_id"]}, {"user", plateOf(call.world, player)}});
    return {{"user_fellowships", friends}};
}

// Of the strangers, those nearest to his own rank.
Json listSupporters(Call& call) {
    const Json::Array strangers = call.db.rows(R"(
        SELECT other.* FROM players AS other JOIN players AS own ON own.id = ?1
        WHERE other.id != ?1 AND other.id NOT IN (SELECT friend_id FROM friendships WHERE player_id = ?1)
        ORDER BY abs(other.level - own.level), other.created_at, other.nickname LIMIT ?2)",
                                               {call.player, kStrangersOffered});
    return {{"supporters",
             {{"fellows", supportersOf(call.world, friendsOf(call), true)},
              {"adventurers", supportersOf(call.world, strangers, false)}}}};
}

bool hasRoomForFriend(World& world, const Json& player) {
    return world.db.value("SELECT count(*) FROM friendships WHERE player_id = ?", {player["id"]}).integer() <
           world.master.ranks().at(int(player["level"].integer())).maxFellows;
}

// Asking again changes nothing.
Json askForFriendship(Call& call) {
    enum Code { kNobody = 16001, kOneself, kOwnListFull, kOthersListFull, kFriendAlready };
    const Json other = players::find(call.world, call.path("user").id());
    if (other.isNull()) throw Refusal::of(kNobody, "There is no such player.", kNotFound);
    if (other["id"] == call.player) throw Refusal::of(kOneself, "That is yourself.");
    if (call.db.has("SELECT 1 FROM friendships WHERE player_id = ? AND friend_id = ?",
                    {call.player, other["id"]}))
        throw Refusal::of(kFriendAlready, "You are friends already.");
    if (!hasRoomForFriend(call.world, players::find(call.world, call.player)))
        throw Refusal::of(kOwnListFull, "Your list of friends is full.");
    if (!hasRoomForFriend(call.world, other))
        throw Refusal::of(kOthersListFull, "That player's list of friends is full.");
    call.db.run("INSERT OR IGNORE INTO friend_requests (asked_id, asker_id) VALUES (?, ?)",
                {other["id"], call.player});
    return {};
}

}  // namespace

void befriend(World& world, Id one, Id other) {
    world.db.run("INSERT OR IGNORE INTO friendships (player_id, friend_id) VALUES (?1, ?2), (?2, ?1)",
                 {one, other});
}

int pointsForSupporter(bool isFriend) {
    return isFriend ? kPointsForFriend : kPointsForStranger;
}

void welcome(World& world, Id player) {
    for (const Json& madeUp : world.db.column(
             "SELECT id FROM players WHERE is_made_up ORDER BY level, nickname LIMIT ?", {kFirstFriends}))
        befriend(world, player, madeUp.integer());
}

Domain domain() {
    return {kTables,
            {
                {"GET", "/api/v1/user_fellowships", listFriends},
                {"GET", "/api/v1/supporters", listSupporters},
                {"POST", "/api/v1/users/{user}/fellow_requests", askForFriendship},
            },
            populate};
}

}  // namespace server::social
