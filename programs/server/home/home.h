// What the home screen asks: the dashboard, the ticker, the notices.
#pragma once

#include "server/frame/domain.h"

namespace server::home {

Domain domain();

}  // namespace server::home
