// Other players: friends, friend requests, supporters and made-up players (bots). The server creates the
// made-up players so that nobody has to play alone.
#pragma once

#include "server/frame/domain.h"

namespace server::social {

Domain domain();

// Adds each player to the other's list of friends.
void befriend(World& world, Id one, Id other);
bool areFriends(World& world, Id one, Id other);
// Returns the friends' rows of `players`. The ID of the friendship is added as "fellow_id".
Json::Array friendsOf(World& world, Id player);
// Returns the friend points that a player earns by choosing a supporter for a battle.
int pointsForSupporter(bool isFriend);

// ---- The made-up players
// Creates the made-up players if the state doesn't contain them yet.
void createMadeUpPlayers(World& world);
// Gives a new player a few made-up players as friends.
void setUpNewPlayer(World& world, Id player);
// Sends the player a friend request from a made-up player, unless an earlier one is still unanswered. Call
// this at the player's first login of the day.
void sendMadeUpFriendRequest(World& world, Id player);
// Makes the made-up players accept the player's friend requests. Call this whenever the player opens the list
// of friends or the dashboard.
void acceptRequestsToMadeUpPlayers(World& world, Id player);

extern const std::vector<Route> kFriendRoutes;

}  // namespace server::social
