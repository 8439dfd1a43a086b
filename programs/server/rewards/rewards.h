// How players come by things: what is dropped, drawn or given passes here. And what waits to be taken: gifts
// and the rewards of missions.
#pragma once

#include "rules/reward_kinds.h"
#include "server/frame/domain.h"

namespace server::rewards {

Domain domain();

// So many of it. The content is the card, the evolution item or the ticket; nothing else has one.
void give(World& world, Id player, rules::Reward reward, Id content, std::int64_t quantity);
// One of {content_type, content_id}. Gives that record back, for a card with the unit's "id" and "is_new".
Json grant(World& world, Id player, Json thing);
// What to call a card among other things.
const rules::RewardNames& namesOfCard(World& world, Id card);

// What missions count, and what leaves no trace of its own in the state.
enum class CountedAction { deckSaved, skillEquipped, upgrade, evolution, unitSold, friendMade };
void count(World& world, Id player, CountedAction action, int times = 1);

// Into the player's gift box. The keys are columns of the table "gifts".
void sendGift(World& world, Id player, Json gift);
// The gifts of a new player.
void setUpNewPlayer(World& world, Id player);
// For the dashboard: {mission_receivable_count, has_active_review_mission}.
Json missionNewsOf(World& world, Id player);
// What the game shows for a row of mission_goals.table: {type, name, quantity}, or null.
const Json& rewardOfMission(World& world, const Json& goal);

extern const std::vector<Route> kGiftRoutes, kMissionRoutes;

}  // namespace server::rewards
