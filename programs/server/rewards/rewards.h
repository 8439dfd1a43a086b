// What waits to be taken: gifts and the rewards of missions.
#pragma once

#include "server/frame/domain.h"

namespace server::rewards {

Domain domain();

}  // namespace server::rewards
