#include "scenes/unit/evolution/evolution_items.h"

#include "app/requests/http_jsonloader_delegate.h"
#include "client/data/evolution_item_cache.h"

int ownedQuantityOf(std::uint64_t itemId) {
    const EvolutionItem* const item =
        EvolutionItemCache::getInstance()->getCacheByID(static_cast<int>(itemId));
    return item ? item->quantity : 0;
}

std::vector<rules::EvolutionNeed> needsOf(const MasterCardInfo& card) {
    std::vector<rules::EvolutionNeed> needs;
    for (const rules::EvolutionNeed& slot : card.evolution_items)
        if (slot.itemId != 0) needs.push_back(slot);
    return needs;
}

void requestEvolutionItems(HttpJsonloader* scene, HttpTag tag) {
    const CacheUpdateRequest request = EvolutionItemCache::getInstance()->getUpdateRequest();
    scene->setHttpConnector(request.method, request.url, request.body(), tag);
}

void handleEvolutionItems(HttpConnector* reply) {
    EvolutionItemCache::getInstance()->updateCache(JSON::getArray(reply->json(), "user_evolution_items"));
}
