// Fixed prices, and the amounts that they buy. Prices are in premium points unless the name says otherwise.
#pragma once

namespace rules {

inline constexpr int kStaminaRecoveryPrice = 10;
inline constexpr int kBattleContinuePrice = 10;
inline constexpr int kBoxExpansionPrice = 10;

inline constexpr int kUnitBoxExpansion = 5;
inline constexpr int kSkillBoxExpansion = 10;

// Ten draws at once cost the same in every gacha. There is one price in premium points and one in friend
// points.
inline constexpr int kTenDraws = 10;
inline constexpr int kTenDrawsPrice = 500;
inline constexpr int kTenFriendDrawsPrice = 450;

}  // namespace rules
