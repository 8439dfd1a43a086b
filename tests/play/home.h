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
//     LocalServer server(kWithGameContent);
//     const LocalServer::Player account = server.makePlayer("Alda");
//     Player player(phoneFor(server));
//     signIn(player, account);
//     goHome(player);
#pragma once

#include "play/player.h"
#include "support/local_server.h"

namespace play {

inline constexpr const char* kHomeScene = "MyPageViewScene";
inline constexpr LocalServer::Options kWithGameContent{.content = LocalServer::Content::game};

Setup phoneFor(const LocalServer& server, const std::string& language = "en");

// Each is for a game that has just been started.
// Stores the account as an earlier run would have; it outlasts a restart.
void signIn(Player& player, const LocalServer::Player& account);
// The boot goes on to the download without a touch, and home opens no notices.
void passTitle(Player& player);
void goHome(Player& player, Line line = Line::current());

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

    LocalServer server;
    LocalServer::Player account;  // with the game's session, so that `server.ask` works
    Player player;
};

}  // namespace play
