#include "client/data/user_friends.h"

#include <iterator>

UserFriends* UserFriends::getInstance() {
    static UserFriends friends;
    return &friends;
}

void UserFriends::setup(JSON::Value friends) {
    clear();
    for (const JSON::Value json : JSON::elements(friends)) {
        FriendInfo info;
        if (GameStruct::createFriendInfo(json, info)) insert(info);
    }
}

void UserFriends::insert(const FriendInfo& info) {
    if (info.user.id != 0) friends_.try_emplace(info.user.id, info);
}

const FriendInfo* UserFriends::find(std::uint64_t userId) const {
    const auto found = friends_.find(userId);
    return found == friends_.end() ? nullptr : &found->second;
}

const FriendInfo* UserFriends::findAt(int index) const {
    return index < 0 || index >= size() ? nullptr : &std::next(friends_.begin(), index)->second;
}
