// From the boot to a session: the checks, registering, the steps of the first run, the terms, moving a game
// to another device, and starting over.
#pragma once

#include <string>

#include "server/frame/domain.h"

namespace server::accounts {

Domain domain();

// A player with all that a new one owns, found by this uuid from now on.
Id registerPlayer(World& world, const std::string& uuid, int leaderElement);

// The domain, by concern.
extern const std::vector<Route> kBootRoutes, kFirstRunRoutes, kTransferRoutes;
// Whose game the uuid opens, or has opened until it was moved: {player_id, is_transferred, has_moved}, or
// null.
Json findDevice(World& world, const std::string& uuid);
// Whether a game that has moved stays shut to this device, on which that user is signed in. Who has a login
// to keep comes back with it: the phone that took his game over may be the one that he has lost.
bool isLockedOut(World& world, const Json& device, Id user);
// The player has a session with this uuid: a transfer to it is over, and a reset comes from there.
void recordSession(World& world, Id player, const std::string& uuid);

inline constexpr std::size_t kMaxUuidLength = 64;
inline constexpr std::size_t kMaxSessionKeyLength = 64;

}  // namespace server::accounts
