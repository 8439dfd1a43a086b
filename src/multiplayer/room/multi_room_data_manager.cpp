#include "multiplayer/room/multi_room_data_manager.h"

namespace {

constexpr std::size_t kMaxRoomIdLength = 127;
constexpr std::size_t kMaxTextLength = 254;
constexpr double kDefaultInterval = 3000;  // ms

}  // namespace

void MultiSessionParams::importJsonParams(JSON::Value value) {
    clear();
    const auto text = [&](const char* key, std::size_t maxLength = kMaxTextLength) {
        return JSON::getString(value, key).substr(0, maxLength);
    };
    topic = text("topic");
    connection_password = text("connection_password");
    host = text("host");
    room_id = text("room_id", kMaxRoomIdLength);
    cipher_key = text("cipher_key");
    user = text("user");
    bcd_message_queue_size = JSON::getInteger32(value, "bcd_message_queue_size", bcd_message_queue_size);
    bcd_message_pool_size = bcd_message_queue_size;
    bcd_publish_interval = JSON::getDouble(value, "bcd_publish_interval", kDefaultInterval);
    app_publish_interval = JSON::getDouble(value, "app_publish_interval", kDefaultInterval);
    keep_alive = JSON::getInteger32(value, "keep_alive", keep_alive);
    app_action_wait_time = JSON::getInteger32(value, "app_action_wait_time", app_action_wait_time);
    app_action_wait_time_ms = app_action_wait_time * 1000.0;
    app_sync_message_display_delay = JSON::getInteger32(value, "app_sync_message_display_delay");
}

MultiRoomDataManager* MultiRoomDataManager::getInstance() {
    static MultiRoomDataManager instance;
    return &instance;
}

void MultiRoomDataManager::clearRoomId() {
    multiPlay = false;
    params.room_id.clear();
}
