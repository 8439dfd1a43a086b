// Helpers for the tests of the title and account screens: waiting for the title screen, and reading the
// stored login.
#pragma once

#include "play/boot/boot.h"

namespace title {

using namespace boot;

inline const std::string kGuest = "/api/account/requestGuestAccount", kRegister = "/api/account/register_v2";
inline constexpr const char* kOpening = "ZQTutorialOpeningScene";  // the scene that starts a new game

// Waits until the intro movie has ended and the buttons have slid in.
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

// A new server, and a phone on the title screen that has never contacted it.
struct Newcomer {
    explicit Newcomer(const std::string& language = "en") : player(phoneFor(server, language)) {
        awaitTitle(player);
    }

    GameServer server;
    Player player;
};

}  // namespace title
