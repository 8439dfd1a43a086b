#include "server/frame/sessions.h"

#include "server/frame/secrets.h"

namespace server {

namespace {

constexpr std::size_t kIdLength = 32;
constexpr std::size_t kSaltLength = 32;

std::string keyOf(const std::string& salt, std::string_view id) {
    return envelopeKeyFrom(salt + std::string(id));
}

}  // namespace

const std::string_view kSessionTables = R"(
    CREATE TABLE sessions (
        player_id INTEGER PRIMARY KEY,
        digest    TEXT NOT NULL UNIQUE,
        key_salt  TEXT NOT NULL);
)";

Session openSession(Database& db, Id player) {
    const std::string id = randomText(kIdLength);
    const std::string salt = randomText(kSaltLength);
    db.run("REPLACE INTO sessions (player_id, digest, key_salt) VALUES (?, ?, ?)",
           {player, digestOf(id), salt});
    return {player, id, keyOf(salt, id)};
}

std::optional<Session> findSession(Database& db, std::string_view id) {
    const Json row = db.row("SELECT player_id, key_salt FROM sessions WHERE digest = ?", {digestOf(id)});
    if (row.isNull()) return std::nullopt;
    return Session{row["player_id"].integer(), std::string(id), keyOf(row["key_salt"].text(), id)};
}

void endSession(Database& db, Id player) {
    db.run("DELETE FROM sessions WHERE player_id = ?", {player});
}

}  // namespace server
