// Returns the value of an environment variable as a number, or `defaultValue` if it isn't set. Random and
// long tests use this for SEED and STEPS, so that they are short by default.
#pragma once

#include <cstdlib>

inline int environmentNumber(const char* variable, int defaultValue) {
    const char* const value = std::getenv(variable);
    return value ? std::atoi(value) : defaultValue;
}
