// A game leaves its device: for another one, or for good.
#include "server/accounts/accounts.h"
#include "server/frame/secrets.h"
#include "server/frame/sessions.h"

namespace server::accounts {

namespace {

constexpr int kWrongData = 22001, kAlreadyMoved = 22002, kUnexpected = 22004;

constexpr std::size_t kPasswordLength = 12;
constexpr std::size_t kMaxInputLength = 250;
// It opens the game by itself, so it must be beyond guessing; and no user id of the publisher is this long.
constexpr std::size_t kMinNewUuidLength = 16;

Json issuePassword(Call& call) {
    const std::string password = randomText(kPasswordLength);
    call.db.run("REPLACE INTO transfer_passwords (player_id, password_hash) VALUES (?, ?)",
                {call.player, hashPassword(password)});
    return {{"code", std::to_string(call.player)}, {"password", password}};
}

// The reply can get lost, and the game then comes with the same uuid or with a new one. So the password holds
// until recordSession.
Json takeOver(Call& call) {
    const std::string uuid = call["uuid"].text(kMaxUuidLength);
    const Json issued = call.db.row("SELECT * FROM transfer_passwords WHERE player_id = ?",
                                    {call["user_code"].text(kMaxInputLength)});
    if (!passwordMatchesHash(call["password"].text(kMaxInputLength), issued["password_hash"].text()))
        throw Refusal::of(kWrongData, "The information entered is incorrect.");
    if (issued["is_used"].flag()) throw Refusal::of(kAlreadyMoved, "The data has been transferred already.");

    const Json& player = issued["player_id"];
    const Json device = findDevice(call.world, uuid);
    if (uuid.size() < kMinNewUuidLength || (!device.isNull() && device["player_id"] != player))
        throw Refusal::of(kUnexpected, "This device can't take the data.");

    call.db.run("UPDATE devices SET has_moved = TRUE WHERE player_id = ?", {player});
    call.db.run("REPLACE INTO devices (uuid_digest, player_id, is_transferred) VALUES (?, ?, TRUE)",
                {digestOf(uuid), player});
    call.db.run("UPDATE transfer_passwords SET uuid_digest = ? WHERE player_id = ?",
                {digestOf(uuid), player});
    endSession(call.db, player.integer());
    return {};
}

// The device registers anew and names the uuid of the game that it has left. An old phone drops the account's
// own key alone: it may be reset before it is sold, while the game goes on on the new one. That one drops all
// keys, or the account's login would find a game that was reset. It stays in the lists of others, out of
// anybody's reach. The session ends with the next installation, so that this request may come again.
Json resetGame(Call& call) {
    call.db.run(
        "REPLACE INTO reset_games SELECT uuid_digest FROM devices WHERE player_id = ? AND NOT is_idle",
        {call.player});
    const bool hasTakenOver = call.db.has(
        "SELECT 1 FROM devices WHERE player_id = ? AND is_transferred AND NOT is_idle", {call.player});
    call.db.run("DELETE FROM devices WHERE player_id = ? AND (? OR NOT is_transferred)",
                {call.player, hasTakenOver});
    call.db.run(
        "DELETE FROM transfer_passwords WHERE player_id = ?1 AND NOT EXISTS"
        " (SELECT 1 FROM devices WHERE player_id = ?1 AND NOT has_moved)",
        {call.player});
    return {};
}

}  // namespace

void recordSession(World& world, Id player, const std::string& uuid) {
    world.db.run("UPDATE devices SET is_idle = uuid_digest <> ? WHERE player_id = ?",
                 {digestOf(uuid), player});
    world.db.run("UPDATE transfer_passwords SET is_used = TRUE WHERE player_id = ? AND uuid_digest = ?",
                 {player, digestOf(uuid)});
}

const std::vector<Route> kTransferRoutes{
    {"POST", "/api/v1/user_account", issuePassword},
    {"POST", "/api/v1/takeover", takeOver, RouteKind::newcomer},
    {"POST", "/reset_requests", resetGame},
};

}  // namespace server::accounts
