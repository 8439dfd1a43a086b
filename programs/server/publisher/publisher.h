// The publisher's platform: accounts with their logins, and the page that gives a guest a login to keep. A
// game account hangs on the user id that it hands out.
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
// Whose only login is the one that his phone was given, so that no other phone has it.
bool isGuest(World& world, Id userId);
// Gives the session key; an older one ends.
std::string signIn(World& world, Id userId);
// Whose live session key this is, or 0.
Id userOfSession(World& world, std::string_view key);

}  // namespace server::publisher
