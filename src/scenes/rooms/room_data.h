// One room that a search has found, and its row in the list.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "client/base/json.h"

namespace engine {
class Sprite;
}

inline constexpr int kRoomSlots = 4;  // for members, and for their units

// Mesh 0 is nobody's.
bool isOwnBaseMesh(std::uint64_t meshId);

struct RoomData {
    // Those led by a friend first, and within both kinds those of the player's own base mesh.
    static std::vector<RoomData> listOf(JSON::Value reply);

    // Null when the game does not know the quest.
    engine::Sprite* createRow() const;

    std::uint64_t stageId = 0, questId = 0;
    std::string roomId, leaderNickname, questTitle, ownerComment;
    int totalMembers = 0;
    bool multiOnly = false, special = false;
    bool sameMesh = false, friendLeader = false;
};
