// Which units a player may give up, in a sale or as materials of a build-up, and what becomes of them: only
// his own, no favourite, no member of a deck, and of a stack no more than there is.
#pragma once

#include "rules/units.h"
#include "server/frame/call.h"

namespace server::units {

// The codes by which a screen knows the refusals.
struct ConsumeErrorCodes {
    int notOwned, inDeck, favorite;
};

// The rows of `units` that "target_ids" and "item_card" name, one for each copy: at least one, at most
// `maximum`.
std::vector<Json> offeredUnits(Call& call, int maximum, const ConsumeErrorCodes& codes);
// Their mastered skills go back into the box; the others are lost.
void removeUnits(World& world, const std::vector<Json>& copies);

rules::Unit unitForRules(World& world, const Json& unit);
std::vector<rules::Unit> unitsForRules(World& world, const std::vector<Json>& copies);

}  // namespace server::units
