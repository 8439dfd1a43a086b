#include "multiplayer/sync/sync_settings.h"

#include <algorithm>

using Destination = bcd::SYNC_DESTINATION;

namespace {

constexpr double kLongestBatchInterval = 300000, kLongestRepeatInterval = 100000;
constexpr int kLongestQueue = 50;
constexpr double kLongestKeepAliveInterval = 20000, kKeepAliveIntervalWhenUntold = 3000;
constexpr int kKeepAlivesPerWait = 5;

template <class Number>
Number limited(Number told, Number largest, Number whenNegative) {
    return told < 0 ? whenNegative : std::min(told, largest);
}

}  // namespace

SyncSettings::SyncSettings(const MultiSessionParams& room, const std::string& userCode, bool isHost)
    : room(room), userCode(userCode), userId(CALC_USER_HASH(userCode)), isHost(isHost) {
    const MultiSessionParams usual;
    batchInterval = limited(room.bcd_publish_interval, kLongestBatchInterval, usual.bcd_publish_interval);
    repeatInterval = limited(room.app_publish_interval, kLongestRepeatInterval, usual.app_publish_interval);
    batchSize = limited(room.bcd_message_queue_size, kLongestQueue, usual.bcd_message_queue_size);
    receiveLimit = limited(room.bcd_message_pool_size, kLongestQueue, usual.bcd_message_pool_size);
    keepAliveInterval = limited(room.app_action_wait_time_ms / kKeepAlivesPerWait, kLongestKeepAliveInterval,
                                kKeepAliveIntervalWhenUntold);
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
