// Returns the value of an environment variable as a number, or `usual` if it isn't set. Random and long tests
// use this for SEED and STEPS, so that they are short by default.
#pragma once

#include <cstdlib>

inline int wished(const char* variable, int usual) {
    const char* const wish = std::getenv(variable);
    return wish ? std::atoi(wish) : usual;
}
