// Units that the player gives up, in a sale or as materials of a build-up. A stack of item cards stands in
// `picks` once for each picked copy.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "client/data/unit_records.h"

std::vector<rules::Unit> unitsForRules(std::span<const UserCardInfo> picks);
// The body that names them to the server.
std::string consumedUnitsBody(std::span<const UserCardInfo> picks);
// When the server has taken them: they leave the cache, and the skills that they hold there by now are freed
// or lost.
void removeConsumedUnits(std::span<const UserCardInfo> picks);
