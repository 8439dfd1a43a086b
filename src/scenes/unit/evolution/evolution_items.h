// The player's stock of evolution items, as evolution and the item box read and refresh it.
#pragma once

#include <cstdint>
#include <vector>

#include "client/data/unit_records.h"
#include "client/http/http_connector.h"

class HttpJsonloader;

// 0 of what he has never had.
int ownedQuantityOf(std::uint64_t itemId);
// The card's slots that are not empty, in their order.
std::vector<rules::EvolutionNeed> needsOf(const MasterCardInfo& card);

void requestEvolutionItems(HttpJsonloader* scene, HttpTag tag);
void handleEvolutionItems(HttpConnector* reply);
