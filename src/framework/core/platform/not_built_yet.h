// Marks a place whose owner is still to come: the caller gets the least it relies on, and the log says so
// once. Searching for NOT_BUILT_YET lists what is owed.
#pragma once

#include <atomic>

#include "framework/core/platform/log.h"

#define NOT_BUILT_YET(what)                                                        \
    do {                                                                           \
        static std::atomic_flag told;                                              \
        if (!told.test_and_set()) tamselBase::writeLog(5, "NotBuilt", "%s", what); \
    } while (false)
