// Who is in a room, and with which units. A player is in one room at a time, and for so long he has a login
// at the broker that reaches the topics of this room and no others. A room is a row of `rooms`.
#pragma once

#include "server/frame/call.h"

namespace server::rooms {

inline constexpr std::size_t kRoomSlots = 4;  // for members, and for their units

// The one that the path names; null when there is none.
Json roomOf(Call& call);

// Rows of `players`, the host first, each with the deck that he brought as "room_deck_id".
Json::Array membersOf(World& world, const Json& room);
bool isMember(World& world, const Json& room, Id player);
// A row of `units` for each place: the members' leaders, then their second units as far as places are left.
// Null where a deck has no such unit.
Json::Array unitsOf(World& world, const Json::Array& members);

void enter(World& world, const Json& room, Id player, Id deck);
// What a member's game needs to meet the others at the broker.
Json sessionOf(World& world, const Json& room, Id player);
// Nothing for who is not in it. A host takes the room with him.
void leave(World& world, const Json& room, Id player);
// For a game that has begun anew: it knows of no room that still waits. From the host's start on the room
// stays, for he may resume its battle.
void leaveWaitingRoom(World& world, Id player);

// A game that was ended without a word says no more: its player is shown out after a while.
void recordActivity(World& world, const Json& room, Id player);
void removeInactiveMembers(World& world);

}  // namespace server::rooms
