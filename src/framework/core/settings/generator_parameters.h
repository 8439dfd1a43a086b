// Parameters of the framework's 64-bit random number generator. They give it a period of 2^127 - 1. Don't
// change them, because other values may shorten the period.
#pragma once

#include <cstdint>

namespace tamselBase::settings {

inline constexpr std::int32_t kGeneratorMat1 = 0x5158fc4b;
inline constexpr std::int32_t kGeneratorMat2 = 0x0796852c;
inline constexpr std::uint64_t kGeneratorTmat = 0x58d02ffeffbfffbc;

}  // namespace tamselBase::settings
