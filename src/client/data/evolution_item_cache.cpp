#include "client/data/evolution_item_cache.h"

#include "client/http/zq_api_manager.h"

EvolutionItemCache* EvolutionItemCache::getInstance() {
    static EvolutionItemCache cache;
    return &cache;
}

CacheUpdateRequest EvolutionItemCache::getUpdateRequest() const {
    return {.url = ZQAPIManager::getEvolutionItemAPIURL()};
}

void EvolutionItemCache::updateCache(JSON::Value items) {
    for (const JSON::Value json : JSON::elements(items)) {
        EvolutionItem item;
        GameStruct::createEvolutionItemInfo(json, item);
        items_[item.item_id] = item;
    }
}

void EvolutionItemCache::updateCache(const Items& items) {
    for (const auto& [itemId, item] : items) items_[itemId] = item;
}

void EvolutionItemCache::setItemQuantity(int itemId, int quantity) {
    if (const auto found = items_.find(itemId); found != items_.end()) found->second.quantity = quantity;
}

void EvolutionItemCache::deleteCache(const std::set<int>& itemIds) {
    for (const int itemId : itemIds) items_.erase(itemId);
}

const EvolutionItem* EvolutionItemCache::getCacheByID(int itemId) const {
    const auto found = items_.find(itemId);
    return found == items_.end() ? nullptr : &found->second;
}
