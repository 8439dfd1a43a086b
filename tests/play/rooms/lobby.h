// A fixture for the room screens, with one real game client and simulated players who only send requests to
// the server.
#pragma once

#include "play/rooms.h"
#include "play/scenes.h"
#include "play/steps.h"

namespace play {

inline constexpr const char *kStatusPath = "/api/v1/multi/rooms/*/status",
                            *kRoomsPath = "/api/v1/multi/rooms";

struct Lobby : PlayerGroup {
    using Json = server::Json;

    explicit Lobby(const std::string& language = "en") : PlayerGroup({.players = 1, .language = language}) {
        player.setFrameRate(20);
    }

    // Opens a room as another player and returns the room's id.
    std::string hostAs(const LocalServer::Player& other, const Json& changes = Json::Object{}) {
        Json request{{"location", "13.75,100.5"},
                     {"quest_id", "1000101"},
                     {"user_deck_id", deckOf(other)},
                     {"friendly_only", false}};
        return server.ask(other, "POST", kRoomsPath, request.merge(changes)).json["room_id"].text();
    }
    void askAs(const LocalServer::Player& other, const std::string& room, const std::string& what) {
        const auto reply = server.ask(other, "POST", kRoomsPath + ("/" + room + "/" + what),
                                      {{"user_deck_id", deckOf(other)}});
        EXPECT_EQ(reply.status, 200) << reply.body;
    }
    Json deckOf(const LocalServer::Player& other) {
        return server.sql("SELECT deck_id FROM players WHERE id = ?", {other.id})[0]["deck_id"];
    }
    bool isInARoom() {
        return !server.sql("SELECT 1 FROM room_members WHERE player_id = ? AND NOT has_left", {account(0).id})
                    .empty();
    }

    void search() {
        openDeckChoice(0, false);
        player.tap(picture(kToRoomButton));
        player.waitFor(picture("cmn_btn_reload_02.png"));
    }
    // Joins Bero's room, which is the only one in the list.
    void joinBero() {
        search();
        player.tap("Bero");
        player.waitFor(picture("qst_multi_2p.png"));
    }

    Player& player = (*this)[0];
    const LocalServer::Player bero = server.makePlayer("Bero");
};

}  // namespace play
