// A fake Facebook SDK with only the functions that the game calls. `script` decides whether logins and
// permissions are granted; the player isn't asked. The phone's profile stores the granted permissions.
// Callbacks run in a later pass on the GL thread.
#pragma once

#include <set>
#include <string>
#include <vector>

namespace sdkbox {

class FacebookListener {
public:
    virtual ~FacebookListener() = default;
    virtual void onLogin(bool ok, const std::string& message) = 0;
    virtual void onPermission(bool ok, const std::string& message) = 0;
    virtual void onFetchFriends(bool ok, const std::string& message) = 0;
    virtual void onSharedSuccess(const std::string& message) {}
    virtual void onSharedFailed(const std::string& message) {}
    virtual void onSharedCancel() {}
    virtual void onAPI(const std::string& key, const std::string& json) {}
    virtual void onRequestInvitableFriends(const std::vector<std::string>& friends) {}
    virtual void onInviteFriendsWithInviteIdsResult(bool ok, const std::string& message) {}
    virtual void onInviteFriendsResult(bool ok, const std::string& message) {}
    virtual void onGetUserInfo(const std::string& json) {}
};

struct FacebookGraphUser {
    std::string id;
    std::string name;
};

class PluginFacebook {
public:
    static void init();
    // Replaces the listener; null removes it. The previous listener receives no further calls.
    static void setListener(FacebookListener* listener);
    static FacebookListener* getListener();

    static bool isLoggedIn();
    static void login(const std::vector<std::string>& readPermissions);
    static void requestReadPermissions(const std::vector<std::string>& permissions);
    static std::vector<std::string> getPermissionList();
    static std::string getUserID();       // empty if not logged in
    static std::string getAccessToken();  // empty if not logged in
    static void fetchFriends();
    static std::vector<FacebookGraphUser> getFriends();
    static void logout();

    // Responses of the simulated Facebook service.
    struct Script {
        bool acceptsLogin = true;
        std::set<std::string> refusedPermissions;
        std::string userId;  // empty = the user in the phone's profile
        std::vector<FacebookGraphUser> friends;
    };
    static Script script;
};

}  // namespace sdkbox
