// Routes for the home screen: the dashboard, the ticker and the notices.
#pragma once

#include "server/frame/domain.h"

namespace server::home {

Domain domain();

}  // namespace server::home
