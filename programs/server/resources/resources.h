// The resource list, which is generated for each player, and the containers in this list.
#pragma once

#include "server/frame/domain.h"

namespace server::resources {

Domain domain();

}  // namespace server::resources
