// The room in which the player is, and what the server has told of its session. Filled when a room is made
// or joined; read by the room's screens, the battle and the battle's sync. GL thread.
#pragma once

#include <cstdint>
#include <string>

#include "client/base/json.h"

// A field is named like its key in the server's reply. The login and the key are held in memory only.
struct MultiSessionParams {
    void clear() { *this = {}; }
    // Replaces all; is_host becomes false. A missing key is no failure.
    void importJsonParams(JSON::Value value);

    std::string room_id;
    bool is_host = false;       // set by whoever made the room, after the import
    std::uint64_t host_id = 0;  // the first whom the waiting room has listed; 0 before
    std::string topic;          // what the names of the room's topics begin with
    std::string host;           // the broker: "name" or "name:port"
    std::string user;
    std::string connection_password;
    std::string cipher_key;
    double bcd_publish_interval = 3000;  // ms
    double app_publish_interval = 1000;  // ms
    int bcd_message_queue_size = 5;
    int bcd_message_pool_size = 5;  // the server tells one size for both
    int keep_alive = 60;            // seconds
    int app_action_wait_time = 60;  // seconds that a member has for his move
    double app_action_wait_time_ms = 60000;
    int app_sync_message_display_delay = 0;  // ms
};

class MultiRoomDataManager {
public:
    static MultiRoomDataManager* getInstance();

    void initialize() { clearRoomId(); }
    // No room any more; the other parameters stay.
    void clearRoomId();
    const std::string& getRoomId() const { return params.room_id; }

    // The coming or running battle is played together. Stays set until a quest is started alone.
    bool multiPlay = false;
    MultiSessionParams params;
};

inline const MultiSessionParams& currentRoom() {
    return MultiRoomDataManager::getInstance()->params;
}
