// The publisher's platform: accounts, their logins, and the page on which a guest gets a permanent login.
// Each game account is linked to a platform user.
#pragma once

#include <string>
#include <string_view>

#include "server/frame/domain.h"

namespace server::publisher {

Domain domain();

struct Account {
    Id userId;
    std::string username, password;
};

Account createGuest(World& world);
// True if the user's only login is the one that was generated for his phone.
bool isGuest(World& world, Id userId);
// Opens a session and returns its key. Ends the user's previous session.
std::string signIn(World& world, Id userId);
// Returns the ID of the user whose session has this key, or 0 if there is none.
Id userOfSession(World& world, std::string_view key);

}  // namespace server::publisher
