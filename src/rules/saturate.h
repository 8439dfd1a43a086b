// Conversion of amounts to int. Amounts are calculated with wider types and then clamped, so that extreme
// values in the master data can't overflow and become negative.
#pragma once

#include <algorithm>
#include <limits>

namespace rules {

// Clamps the amount to the range of int and drops the fraction.
template <typename Wide>
constexpr int saturate(Wide amount) {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<Wide>(amount, Limits::min(), Limits::max()));
}

}  // namespace rules
