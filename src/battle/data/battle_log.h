// Logs a message about the battle:  Battle::log("onEnter State=%s", name);
#pragma once

#include "framework/core/platform/log.h"

namespace Battle {

inline constexpr tamselBase::ModuleLog log{.tag = "ZQ_BATTLE", .level = 3};

}  // namespace Battle
