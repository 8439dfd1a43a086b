#include "client/data/friend_records.h"

namespace {

void readFriendUser(JSON::Value json, FriendUser& user) {
    user.level = JSON::getInteger32(json, "level");
    user.nickname = JSON::getString(json, "nickname");
    user.comment = JSON::getString(json, "comment");
    if (const JSON::Value leader = JSON::getObject(json, "leader_card"))
        user.leader_card = {JSON::getId(leader, "card_id"), JSON::getInteger32(leader, "level"),
                            JSON::getInteger32(leader, "luck_with_bonus")};
}

bool readUserOf(JSON::Value entry, FriendUserInfo& user) {
    const JSON::Value json = JSON::getObject(entry, "user");
    if (json) createFriendUserInfo(json, user);
    return json != nullptr;
}

}  // namespace

void createFriendUserInfo(JSON::Value json, FriendUserInfo& user) {
    readFriendUser(json, user);
    user.id = JSON::getId(json, "id");
    user.code = JSON::getString(json, "code");
    user.last_accessed = JSON::getInteger32(json, "last_accessed");
}

namespace GameStruct {

void createIDSearchResult(JSON::Value json, IDSearchResult& result) {
    readFriendUser(json, result);
}

bool createFriendRequestInfo(JSON::Value json, FriendRequestInfo& request) {
    request.request_id = JSON::getId(json, "request_id");
    return readUserOf(json, request.user);
}

bool createFriendInfo(JSON::Value json, FriendInfo& info) {
    info.fellow_id = JSON::getId(json, "fellow_id");
    return readUserOf(json, info.user);
}

}  // namespace GameStruct
