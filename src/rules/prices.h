// What the fixed services cost in premium points, and what they give.
#pragma once

namespace rules {

inline constexpr int kStaminaRecoveryPrice = 10;
inline constexpr int kBattleContinuePrice = 10;
inline constexpr int kBoxExpansionPrice = 10;

inline constexpr int kUnitBoxExpansion = 5;
inline constexpr int kSkillBoxExpansion = 10;

}  // namespace rules
