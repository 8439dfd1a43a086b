// Returns 32 hexadecimal digits from a cryptographically secure generator. Used for access keys and unique
// IDs.
#pragma once

#include <string>

std::string randomKey();
