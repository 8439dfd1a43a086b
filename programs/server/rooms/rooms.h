// Rooms in which players gather for a battle. Each has a login of its own at the broker.
#pragma once

#include "server/frame/domain.h"

namespace server::rooms {

Domain domain();

}  // namespace server::rooms
