// Everything that players can buy: gacha draws, stamina and larger boxes for points, points for money, and
// VIP packages.
#pragma once

#include "server/frame/domain.h"

namespace server::shop {

Domain domain();

// Returns the ID of the unit from the tutorial's gacha, or 0 if the player hasn't drawn it yet.
Id firstDrawOf(World& world, Id player);

enum class Box { units, skills };
void expandBox(World& world, Id player, Box box, std::int64_t slots);

extern const std::vector<Route> kGachaRoutes, kServiceRoutes, kPaymentRoutes, kBirthdayRoutes, kVipRoutes;

}  // namespace server::shop
