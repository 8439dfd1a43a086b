// Functions for the player's evolution items, used by the evolution screen and the item box.
#pragma once

#include <cstdint>
#include <vector>

#include "client/data/unit_records.h"
#include "client/http/http_connector.h"

class HttpJsonloader;

// Returns how many of this item the player has.
int ownedQuantityOf(std::uint64_t itemId);
// Returns the items needed to evolve the card, in slot order. Empty slots are skipped.
std::vector<rules::EvolutionNeed> needsOf(const MasterCardInfo& card);

void requestEvolutionItems(HttpJsonloader* scene, HttpTag tag);
void handleEvolutionItems(HttpConnector* reply);
