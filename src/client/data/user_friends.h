// The player's friends as the server last told them, by their user ids. The friend list shows them, rooms
// mark them, and the result of a battle together offers no friendship to them. GL thread only.
#pragma once

#include <cstdint>
#include <map>

#include "client/data/friend_records.h"

class UserFriends {
public:
    static UserFriends* getInstance();

    // Replaces all friends by those of the reply's array.
    void setup(JSON::Value friends);
    // Not one without a user id, nor one who is there already.
    void insert(const FriendInfo& info);
    void clear() { friends_.clear(); }

    int size() const { return static_cast<int>(friends_.size()); }
    // Null when there is none.
    const FriendInfo* find(std::uint64_t userId) const;
    const FriendInfo* findAt(int index) const;  // in the order of their user ids

private:
    std::map<std::uint64_t, FriendInfo> friends_;
};
