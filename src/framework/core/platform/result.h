// Result codes of the framework. Negative values mean failure; 0 and positive values mean success.
#pragma once

#include <cstdint>

namespace tamselBase {

// Converts an unsigned code such as 0x80000000 to the signed type that functions return.
constexpr std::int32_t resultCode(std::uint32_t code) {
    return static_cast<std::int32_t>(code);
}

constexpr std::int32_t kResultOk = 0;
constexpr std::int32_t kResultFailed = resultCode(0x80000000);

constexpr bool succeeded(std::int32_t code) {
    return code >= 0;
}
constexpr bool failed(std::int32_t code) {
    return code < 0;
}

}  // namespace tamselBase
