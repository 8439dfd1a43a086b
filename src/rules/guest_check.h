// Each request for a guest account contains two random strings, "s1" and "s3", and a checksum of both, "s2".
// The checksum only filters out stray requests. It is not a secret.
#pragma once

#include <string>
#include <string_view>

namespace rules {

// Returns the checksum "s2" as 32 lowercase hexadecimal digits.
std::string guestCheckValue(std::string_view s1, std::string_view s3);

}  // namespace rules
