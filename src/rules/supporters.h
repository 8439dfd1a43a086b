// Supporters lend a unit to somebody who plays alone. The game draws those that it offers from all that the
// server names.
#pragma once

namespace rules {

inline constexpr int kSupportersOffered = 10;

}  // namespace rules
