// Other players: friends, requests for friendship, supporters, and the made-up players who are there so that
// nobody plays alone.
#pragma once

#include "server/frame/domain.h"

namespace server::social {

Domain domain();

// Each stands in the list of the other from now on.
void befriend(World& world, Id one, Id other);
// Friend points for taking a supporter along.
int pointsForSupporter(bool isFriend);
// A few of the made-up players become his friends.
void welcome(World& world, Id player);

// Once, into a new state.
void populate(World& world);

}  // namespace server::social
