// Ten draws at once have one price in each currency, whatever the offer.
#pragma once

namespace rules {

inline constexpr int kTenDraws = 10;
inline constexpr int kTenDrawsPrice = 500;
inline constexpr int kTenFriendDrawsPrice = 450;

}  // namespace rules
