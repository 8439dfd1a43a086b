// Web pages that the game opens in a browser or a web view, apart from those of other domains.
#pragma once

#include "server/frame/domain.h"

namespace server::pages {

Domain domain();

}  // namespace server::pages
