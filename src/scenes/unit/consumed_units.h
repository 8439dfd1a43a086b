// Functions for units that are consumed by a sale or a build-up. In `picks`, each copy picked from a stack of
// item cards has its own entry.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "client/data/unit_records.h"

std::vector<rules::Unit> unitsForRules(std::span<const UserCardInfo> picks);
// Returns the request body with the ids of the units.
std::string consumedUnitsBody(std::span<const UserCardInfo> picks);
// Removes the units from the cache. Call this when the server has accepted the request. Mastered skills of
// the units become available again, and their other skills are lost.
void removeConsumedUnits(std::span<const UserCardInfo> picks);
