// Where most play-throughs begin: a known player stands at home. He has come the real way, through boot,
// session and download, from a server of the test's own with the game's content; only title and notices are
// passed.
//
//     AtHome home({.language = "th"});
//     auto& [server, account, player] = home;
//     player.tap(picture("..."));
//
// With more to prepare, or for several players on one server:
//
//     GameServer server;
//     const LocalServer::Player account = server.makePlayer("Alda");
//     Player player(phoneFor(server));
//     signIn(player, account);
//     goHome(player);
#pragma once

#include "play/player.h"
#include "support/local_server.h"

namespace play {

inline constexpr const char* kHomeScene = "MyPageViewScene";
inline constexpr float kBootTimeout = 120;  // seconds of patience, for a boot with its downloads

// With the game's content, and alike in every run: its clock stands at kWalkingTime, its luck follows SEED.
struct GameServer : LocalServer {
    enum class Broker { without, with };
    explicit GameServer(Broker broker = Broker::without);
};

Setup phoneFor(const LocalServer& server, const std::string& language = "en");

// Each is for a game that has just been started.
// Stores the account as an earlier run would have; it outlasts a restart.
void signIn(Player& player, const LocalServer::Player& account);
// The boot goes on to the download without a touch, and home opens no notices.
void passTitle(Player& player);
void bootInto(Player& player, const std::string& scene, Line line = Line::current());
void goHome(Player& player, Line line = Line::current());

// The game's; with it `server.ask` works.
std::string sessionOf(Player& player);
// Before a purchase in a long walk: the game objects when its time has run minutes ahead of the server's.
void matchClocks(LocalServer& server, Player& player);

// ---- What he has, as the header holds it and as the server does

struct HeaderNumbers {
    std::int64_t level, exp, stamina, coins, premiumPoints, friendPoints;
};
HeaderNumbers headerOf(Player& player);
// The dashboard's "user".
server::Json dashboardOf(LocalServer& server, const LocalServer::Player& account);
// A column of his row of the players.
std::int64_t storedOf(LocalServer& server, const LocalServer::Player& account, const std::string& column);

// A name or a title of the master data, in the game's language.
std::string translated(Player& player, const std::string& english);

struct AtHome {
    struct Options {
        std::string language = "en";
        // Before the game starts: the server's clock, the player's units and purse.
        std::function<void(LocalServer& server, const LocalServer::Player& account)> prepare = {};
    };
    AtHome() : AtHome(Options{}) {}
    explicit AtHome(const Options& options);

    GameServer server;
    LocalServer::Player account;  // with the game's session, so that `server.ask` works
    Player player;
};

}  // namespace play
