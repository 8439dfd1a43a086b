// Several games on one server with its broker, each with a player at home, and the way into one room.
//
//     Together together({.players = 4});
//     together.gather();  // all wait in the room of the first
//     together.start();   // all have just come to the battle's loading screen
//     together[2].enterBackground();
//
// A game's time passes only while the test attends to it.
#pragma once

#include <deque>

#include "play/home.h"

namespace play {

inline constexpr const char* kToRoomButton = "cmn_btn_battlestart.png";        // of the deck choice
inline constexpr const char* kRoomStartButton = "cmn_btn_battlestart_02.png";  // of the waiting room

class PlayerGroup {
public:
    static constexpr const char* kNames[] = {"Alda", "Bero", "Cato", "Dara"};

    struct Options {
        int players = 2;
        std::int64_t quest = 1000101;  // of a tower
        std::string language = "en";
        // For each, before his game starts: his units, his wins, his phone.
        std::function<void(LocalServer& server, const LocalServer::Player& account, Setup& phone)> prepare =
            {};
    };
    explicit PlayerGroup(Options options);

    int size() const { return static_cast<int>(games_.size()); }
    // The first is the host.
    Player& operator[](int member) { return games_[member]; }
    // With the game's session, so that `server.ask` works.
    const LocalServer::Player& account(int member) const { return accounts_[member]; }

    // Each on a thread of its own, with his own game only.
    void inParallel(const std::function<void(int member)>& work);

    // As if he had come through the quest menu, and the host through the lists too. All stand at one place.
    void openDeckChoice(int member, bool asHost);
    // Until the waiting room shows the member. Gives the room's id.
    std::string openRoom(int host = 0);
    // By the search, the room of the first.
    void join(int guest);
    // Both, until the host sees all.
    void gather();
    void start();

    GameServer server{GameServer::Broker::with};

private:
    std::int64_t quest_;
    std::vector<LocalServer::Player> accounts_;
    std::deque<Player> games_;
};

}  // namespace play
