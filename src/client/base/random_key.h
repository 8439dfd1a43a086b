// Returns `kRandomKeyLength` hexadecimal digits from a cryptographically secure generator. Used for access
// keys and unique IDs.
#pragma once

#include <string>

inline constexpr std::size_t kRandomKeyLength = 32;
std::string randomKey();
