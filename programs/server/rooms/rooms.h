// Rooms for multiplayer battles: creating, finding, joining and leaving them, and the battle itself.
#pragma once

#include "server/frame/domain.h"

namespace server::rooms {

Domain domain();

extern const std::vector<Route> kLobbyRoutes, kBattleRoutes;

}  // namespace server::rooms
