// What the player and the server are told when a room's session fails, in the loader or in the battle.
#pragma once

#include <string>

class BattleSyncData;

namespace Battle {

// This device is no longer one of the members.
std::string lostConnectionMessage();
// The session has broken down: with the number of its error.
std::string fatalErrorMessage(const BattleSyncData& session);
std::string abortReportBody(const BattleSyncData& session);

}  // namespace Battle
