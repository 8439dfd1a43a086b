// What waits to be taken: gifts and the rewards of missions.
#pragma once

#include "server/frame/domain.h"

namespace server::rewards {

Domain domain();

// One of {content_type, content_id}: a card, an item card, an evolution item or a ticket. Gives that record
// back, for a card with the unit's "id" and "is_new".
Json grant(World& world, Id player, Json thing);

}  // namespace server::rewards
