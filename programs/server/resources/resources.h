// The resource list, which is made for each player, and the containers that it names.
#pragma once

#include "server/frame/domain.h"

namespace server::resources {

Domain domain();

}  // namespace server::resources
