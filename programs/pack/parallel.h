// Functions that distribute independent pieces of work over all cores.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace pack {

// Calls `work` with every index from 0 to `count` - 1. An exception doesn't stop the other calls. Returns the
// messages of all exceptions, ordered by index.
std::vector<std::string> inParallel(std::size_t count, const std::function<void(std::size_t)>& work);

// Throws a single exception with all these messages. Does nothing if there are none.
void throwAll(const std::vector<std::string>& mistakes);

}  // namespace pack
