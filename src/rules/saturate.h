// Amounts are 32 bits wide but reckoned wider, so that absurd master data gives a huge amount and never a
// negative one.
#pragma once

#include <algorithm>
#include <limits>

namespace rules {

// Cuts a fraction off.
template <typename Wide>
constexpr int saturate(Wide amount) {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<Wide>(amount, Limits::min(), Limits::max()));
}

}  // namespace rules
