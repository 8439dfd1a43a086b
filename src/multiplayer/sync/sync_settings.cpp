#include "multiplayer/sync/sync_settings.h"

#include <algorithm>

using Destination = bcd::SYNC_DESTINATION;

namespace {

constexpr double kMaxBatchInterval = 300000, kMaxRepeatInterval = 100000;
constexpr int kMaxQueueLength = 50;
constexpr double kMaxKeepAliveInterval = 20000, kDefaultKeepAliveInterval = 3000;
constexpr int kKeepAlivesPerWait = 5;

template <class Number>
Number limited(Number value, Number max, Number defaultValue) {
    return value < 0 ? defaultValue : std::min(value, max);
}

}  // namespace

SyncSettings::SyncSettings(const MultiSessionParams& room, const std::string& userCode, bool isHost)
    : room(room), userCode(userCode), userId(CALC_USER_HASH(userCode)), isHost(isHost) {
    const MultiSessionParams defaults;
    batchInterval = limited(room.bcd_publish_interval, kMaxBatchInterval, defaults.bcd_publish_interval);
    repeatInterval = limited(room.app_publish_interval, kMaxRepeatInterval, defaults.app_publish_interval);
    batchSize = limited(room.bcd_message_queue_size, kMaxQueueLength, defaults.bcd_message_queue_size);
    receiveLimit = limited(room.bcd_message_pool_size, kMaxQueueLength, defaults.bcd_message_pool_size);
    keepAliveInterval = limited(room.app_action_wait_time_ms / kKeepAlivesPerWait, kMaxKeepAliveInterval,
                                kDefaultKeepAliveInterval);
}

std::string SyncSettings::topicOf(Destination destination) const {
    switch (destination) {
        case Destination::All:
            return room.topic + "/ALL";
        case Destination::Host:
            return room.topic + "/HOST";
        case Destination::Guest:
            return room.topic + "/GUEST";
        default:
            return topicOfMember(userCode);
    }
}

Destination SyncSettings::topicToDestination(std::string_view topic) const {
    for (const Destination destination : bcd::kDestinations)
        if (topicOf(destination).ends_with(topic)) return destination;
    return Destination::Unknown;
}
