// What is bought: draws, recoveries and boxes for points, points for money, the packages of the VIP room.
#pragma once

#include "server/frame/domain.h"

namespace server::shop {

Domain domain();

// The unit that the player drew under the guide; 0 before that.
Id firstDrawOf(World& world, Id player);

enum class Box { units, skills };
void expandBox(World& world, Id player, Box box, std::int64_t slots);

extern const std::vector<Route> kGachaRoutes, kServiceRoutes, kPaymentRoutes, kBirthdayRoutes, kVipRoutes;

}  // namespace server::shop
