// The members of a room, and their units. A player can be in only one room at a time, and has a broker login
// that is limited to the room's topics. In these functions, `room` is a row of `rooms`.
#pragma once

#include "server/frame/call.h"

namespace server::rooms {

inline constexpr std::size_t kRoomSlots = 4;  // maximum number of members, and also of units

// Returns the room whose ID is in the URL, or null if there is no such room.
Json roomOf(Call& call);

// Returns rows of `players`, host first. The ID of the deck that the player has chosen for the room is added
// as "room_deck_id".
Json::Array membersOf(World& world, const Json& room);
bool isMember(World& world, const Json& room, Id player);
// Returns a row of `units` for each slot in the room: the members' leaders first, then their second units,
// and so on. An entry is null if the deck has no such unit.
Json::Array unitsOf(World& world, const Json::Array& members);

void enter(World& world, const Json& room, Id player, Id deck);
// Returns the settings that a member's client needs to exchange messages with the others through the broker.
Json sessionOf(World& world, const Json& room, Id player);
// Removes a player from the room, or does nothing if he isn't in it. If the host leaves, the room is closed.
void leave(World& world, const Json& room, Id player);
// Call this when a player's client has restarted and no longer knows about its room. Removes the player from
// a room that is still waiting for members. Once the battle has been prepared, the player stays, because the
// host may resume the battle.
void leaveWaitingRoom(World& world, Id player);

// A client that was killed can't leave its room. Call `recordActivity` whenever a member's client requests
// the state of the room. `removeInactiveMembers` removes members whose clients haven't requested it for a
// long time. If a removed guest's client requests it again, `recordActivity` puts him back into the room,
// unless the room is full, its battle has been prepared, or he has left the room or entered another one since
// then.
void recordActivity(World& world, const Json& room, Id player);
void removeInactiveMembers(World& world);

}  // namespace server::rooms
