// What a session runs by: the room's parameters within their limits, who this device is, and the names of the
// topics. Never changes, so every thread reads it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "multiplayer/records/battle_communication_data.h"
#include "multiplayer/room/multi_room_data_manager.h"

struct SyncSettings {
    SyncSettings(const MultiSessionParams& room, const std::string& userCode, bool isHost);

    // For the destination Member: this device's own.
    std::string topicOf(bcd::SYNC_DESTINATION destination) const;
    std::string topicOfMember(const std::string& code) const { return room.topic + "/" + code; }
    bcd::SYNC_DESTINATION topicToDestination(std::string_view topic) const;

    MultiSessionParams room;
    std::string userCode;
    std::uint64_t userId;
    bool isHost;

    double batchInterval;      // ms that a batch may wait
    double repeatInterval;     // ms
    int batchSize;             // records that make a batch leave
    int receiveLimit;          // waiting records beyond which droppable ones are dropped
    double keepAliveInterval;  // ms; also how long an acknowledgement may take
};
