#include "rules/guest_check.h"

#include <cinttypes>
#include <cstdio>

namespace rules {
namespace {

// Returns the FNV-1a hash of both strings, separated by "/".
std::uint64_t hashOf(std::string_view first, std::string_view second) {
    std::uint64_t hash = 0xCBF29CE484222325;
    for (const std::string_view text : {first, std::string_view("/"), second})
        for (const unsigned char byte : text) hash = (hash ^ byte) * 0x100000001B3;
    return hash;
}

}  // namespace

std::string guestCheckValue(std::string_view s1, std::string_view s3) {
    char digits[32 + 1];
    std::snprintf(digits, sizeof digits, "%016" PRIx64 "%016" PRIx64, hashOf(s1, s3), hashOf(s3, s1));
    return digits;
}

}  // namespace rules
