// Spreads independent pieces of work over all cores.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace pack {

// Calls `work` with 0 to `count` - 1. One that throws does not stop the others: the result is what each
// threw, in their order.
std::vector<std::string> inParallel(std::size_t count, const std::function<void(std::size_t)>& work);

// Throws one error of all these lines, if there are any.
void throwAll(const std::vector<std::string>& mistakes);

}  // namespace pack
