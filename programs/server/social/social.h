// Other players: friends, requests for friendship, supporters, and the made-up players who are there so that
// nobody plays alone.
#pragma once

#include "server/frame/domain.h"

namespace server::social {

Domain domain();

// Each stands in the list of the other from now on.
void befriend(World& world, Id one, Id other);
bool areFriends(World& world, Id one, Id other);
// Their rows of `players`, each with the "fellow_id" of the friendship.
Json::Array friendsOf(World& world, Id player);
// Friend points for taking a supporter along.
int pointsForSupporter(bool isFriend);

// ---- The made-up players
// Once, into a new state.
void createMadeUpPlayers(World& world);
// A few of them become his friends.
void setUpNewPlayer(World& world, Id player);
// At his first login of a day: one asks for his friendship, unless another still waits.
void sendMadeUpFriendRequest(World& world, Id player);
// Whenever he looks: those whom he has asked accept.
void acceptRequestsToMadeUpPlayers(World& world, Id player);

extern const std::vector<Route> kFriendRoutes;

}  // namespace server::social
