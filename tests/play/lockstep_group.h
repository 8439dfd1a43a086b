// Players who play together. Time passes for all of them alike: while the test attends to one, the others'
// games go on with his, frame by frame, and wait for what they have sent to the broker.
//
//     Company company{&host, &guest};
//     host.tap("Start");
//     guest.waitForScene("BattleScene");
#pragma once

#include <initializer_list>
#include <string>

#include "multiplayer/room/multi_room_data_manager.h"
#include "play/player.h"
#include "support/broker_relay.h"

namespace play {

class LockstepGroup {
public:
    LockstepGroup(std::initializer_list<Player*> players = {}) {
        for (Player* const player : players) add(*player);
    }

    // Again after a restart: who is killed is no longer waited for.
    void add(Player& player) { player.order("common-pace " + std::string(folder_ / "pace")); }
    // His game stands still from now on, except under the test's hands.
    static void remove(Player& player) { player.order("common-pace"); }

private:
    const TemporaryFolder folder_;
};

// In the waiting room: his battle will go over this line.
inline void connectThroughRelay(Player& player, const BrokerRelay& line) {
    player.inside([](std::string address) { MultiRoomDataManager::getInstance()->params.host = address; },
                  line.address());
}

}  // namespace play
