// Creates the error message for the player and the error report for the server after a room's session has
// failed.
#pragma once

#include <string>

class BattleSyncData;

namespace Battle {

// Returns the message for a player who is no longer connected to the room.
std::string lostConnectionMessage();
// Returns the message for a failed session, including the error number.
std::string fatalErrorMessage(const BattleSyncData& session);
std::string abortReportBody(const BattleSyncData& session);

}  // namespace Battle
