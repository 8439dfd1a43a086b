// What the play-throughs of the title and the account screens share: the way to its screen, forms, answers.
#pragma once

#include "play/boot/boot.h"

namespace title {

using namespace boot;

inline const std::string kGuest = "/api/account/requestGuestAccount", kRegister = "/api/account/register_v2";
inline constexpr const char* kOpening = "ZQTutorialOpeningScene";  // where a player without a game comes to
inline constexpr float kWholeWay = 120;                            // seconds of patience

// Until the movie is over and the buttons have slid in.
inline void awaitTitle(Player& player, Line line = Line::current()) {
    player.waitFor(picture("saport-buttren.png", line), kWholeWay);
    player.pass(2);
}

inline void press(Player& player, const std::string& button, Line line = Line::current()) {
    player.tap(picture(button, line));
    player.pass(1);
}

inline void answer(Player& player, int question, bool yes, Line line = Line::current()) {
    player.waitFor({textOf(player, question), line});
    player.pass(0.6);
    player.savePicture("question");
    player.tap(picture(yes ? "cmn_btn_yes.png" : "cmn_btn_no.png", line));
    if (!yes) player.pass(1);
}

inline void awaitEnd(Player& player, Line line = Line::current()) {
    player.waitUntil([&] { return player.hasEnded(); }, "the game's end", kPatience, line);
}

// The form's fields from the top, in place of what they held.
void fillIn(Player& player, const std::vector<std::string>& texts);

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

    LocalServer server{kWithGameContent};
    Player player;
};

// For walks that are gone once in each language.
inline const auto kLanguages = testing::Values(std::string("en"), std::string("th"));
inline std::string languageName(const testing::TestParamInfo<std::string>& language) {
    return language.param;
}

}  // namespace title
