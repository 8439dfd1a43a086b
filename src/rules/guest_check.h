// A request for a guest account carries two random texts, "s1" and "s3", and as "s2" this check value of
// both. It tells the game's requests from stray ones; it is no secret.
#pragma once

#include <string>
#include <string_view>

namespace rules {

// 32 lower-case hexadecimal digits.
std::string guestCheckValue(std::string_view s1, std::string_view s3);

}  // namespace rules
