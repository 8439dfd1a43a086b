// The prices that no table tells, and what they buy. In premium points, unless the name says otherwise.
#pragma once

namespace rules {

inline constexpr int kStaminaRecoveryPrice = 10;
inline constexpr int kBattleContinuePrice = 10;
inline constexpr int kBoxExpansionPrice = 10;

inline constexpr int kUnitBoxExpansion = 5;
inline constexpr int kSkillBoxExpansion = 10;

// Ten draws at once have one price in each currency, whatever the offer.
inline constexpr int kTenDraws = 10;
inline constexpr int kTenDrawsPrice = 500;
inline constexpr int kTenFriendDrawsPrice = 450;

}  // namespace rules
