// The pages that the game opens in a browser or a web view and that belong to no other domain.
#pragma once

#include "server/frame/domain.h"

namespace server::pages {

Domain domain();

}  // namespace server::pages
