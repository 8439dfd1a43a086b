// Random and long runs are short by default; variables such as SEED and STEPS ask for another or a longer
// one.
#pragma once

#include <cstdlib>

inline int wished(const char* variable, int usual) {
    const char* const wish = std::getenv(variable);
    return wish ? std::atoi(wish) : usual;
}
