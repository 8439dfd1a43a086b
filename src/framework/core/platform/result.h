// Result codes of the framework: 0 or a positive count for success, the high bit for failure.
#pragma once

#include <cstdint>

namespace tamselBase {

// A code as the tables write it (0x80000000...) as the signed number that functions return.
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
