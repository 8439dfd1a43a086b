// Other players, as the search by code, the friend list and the friend requests show them. Plain records,
// copied by value; what a reply lacks is 0 or empty.
#pragma once

#include <cstdint>
#include <string>

#include "client/base/json.h"

// What everybody may see of a player.
struct FriendUser {
    struct LeaderCard {
        std::uint64_t card_id = 0;
        int level = 0;
        int luck_with_bonus = 0;
    };

    int level = 0;
    std::string nickname;
    std::string comment;
    LeaderCard leader_card;  // stays as it is when a reply has none
};

struct IDSearchResult : FriendUser {};

struct FriendUserInfo : FriendUser {
    std::uint64_t id = 0;
    std::string code;
    int last_accessed = 0;  // seconds since the epoch
};

struct FriendRequestInfo {
    std::uint64_t request_id = 0;
    FriendUserInfo user;  // who asks
};

struct FriendInfo {
    std::uint64_t fellow_id = 0;  // of the friendship, not of the friend
    FriendUserInfo user;
};

void createFriendUserInfo(JSON::Value json, FriendUserInfo& user);

namespace GameStruct {

void createIDSearchResult(JSON::Value json, IDSearchResult& result);
// Both are false, with only their own id read, when "user" is absent.
bool createFriendRequestInfo(JSON::Value json, FriendRequestInfo& request);
bool createFriendInfo(JSON::Value json, FriendInfo& info);

}  // namespace GameStruct
