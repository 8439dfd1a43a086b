// Marks what is still owed: the first line of a function that does only the least that its callers rely on.
// Logs once. `git grep NOT_BUILT_YET` lists all of it.
#pragma once

#include "framework/core/platform/log.h"

#define NOT_BUILT_YET(what)                                                       \
    do {                                                                          \
        [[maybe_unused]] static const bool told =                                 \
            (tamselBase::writeLog(5, "Tamsel", "not built yet: %s", what), true); \
    } while (false)
