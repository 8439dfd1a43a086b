// What is bought: draws, recoveries and boxes for points, points for money, the packages of the VIP room.
#pragma once

#include "server/frame/domain.h"

namespace server::shop {

Domain domain();

extern const std::vector<Route> kStaminaRoutes;

}  // namespace server::shop
