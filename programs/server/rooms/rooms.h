// Rooms in which players gather for a battle: making, finding, joining and leaving one, and its battle from
// the host's start to each member's result.
#pragma once

#include "server/frame/domain.h"

namespace server::rooms {

Domain domain();

extern const std::vector<Route> kLobbyRoutes, kBattleRoutes;

}  // namespace server::rooms
