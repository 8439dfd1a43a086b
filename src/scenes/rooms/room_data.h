// A room found by a search, and its row in the list.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "client/base/json.h"

namespace engine {
class Sprite;
}

inline constexpr int kRoomSlots = 4;  // maximum number of members and of units in a room

// Returns true if the mesh is the player's home. Always returns false for the id 0.
bool isOwnBaseMesh(std::uint64_t meshId);

struct RoomData {
    // Returns the rooms in the reply, with rooms led by a friend first. Ties are broken in favour of owners
    // who have the same home mesh as the player.
    static std::vector<RoomData> listOf(JSON::Value reply);

    // Returns null if the quest is unknown.
    engine::Sprite* createRow() const;

    std::uint64_t stageId = 0, questId = 0;
    std::string roomId, leaderNickname, questTitle, ownerComment;
    int totalMembers = 0;
    bool multiOnly = false, special = false;
    bool sameMesh = false, friendLeader = false;
};
