// What waits to be taken: gifts and the rewards of missions.
#pragma once

#include "server/frame/domain.h"

namespace server::rewards {

Domain domain();

// One of {content_type, content_id}: a card, an item card, an evolution item or a ticket. Gives that record
// back, for a card with the unit's "id" and "is_new".
Json grant(World& world, Id player, Json thing);

// What missions count, and what leaves no trace of its own in the state.
enum class Deed { deckSaved, skillEquipped, upgrade, evolution, unitSold, friendMade };
void count(World& world, Id player, Deed deed, int times = 1);

// Into the player's gift box. The keys are columns of the table "gifts".
void sendGift(World& world, Id player, Json gift);
// The gifts of a new player.
void welcome(World& world, Id player);
// For the dashboard: {mission_receivable_count, has_active_review_mission}.
Json missionNewsOf(World& world, Id player);

// ---- For gifts and missions, which number the currencies alike
inline constexpr std::int64_t kPremiumPointsKind = 4;  // friend points and coins follow
// False, and nothing is given, for another kind.
bool credit(World& world, Id player, std::int64_t kind, std::int64_t quantity);

extern const std::vector<Route> kGiftRoutes, kMissionRoutes;

}  // namespace server::rewards
