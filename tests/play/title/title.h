// What the play-throughs of the title and the account screens share: the way there, and the stored login.
#pragma once

#include "play/boot/boot.h"

namespace title {

using namespace boot;

inline const std::string kGuest = "/api/account/requestGuestAccount", kRegister = "/api/account/register_v2";
inline constexpr const char* kOpening = "ZQTutorialOpeningScene";  // where a player without a game comes to

// Until the movie is over and the buttons have slid in.
inline void awaitTitle(Player& player, Line line = Line::current()) {
    player.waitFor(picture("saport-buttren.png", line), kBootTimeout);
    player.pass(2);
}

inline std::string storedLogin(Player& player) {
    return player.inside([] {
        PersonalDatabase* const stored = PersonalDatabase::getInstance();
        return stored->getUsername() + " " + stored->getPassword() + " " + stored->getInstall();
    });
}

// A server, and a phone that has never met it, at the title.
struct Newcomer {
    explicit Newcomer(const std::string& language = "en") : player(phoneFor(server, language)) {
        awaitTitle(player);
    }

    GameServer server;
    Player player;
};

}  // namespace title
