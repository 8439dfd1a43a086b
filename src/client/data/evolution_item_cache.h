// How many of each evolution item the player has, as the server last told it. The screens that use items up
// count them down here. GL thread only.
#pragma once

#include <map>
#include <set>

#include "client/data/cache_update_request.h"
#include "client/data/unit_records.h"

class EvolutionItemCache {
public:
    using Items = std::map<int, EvolutionItem>;  // by item_id

    static EvolutionItemCache* getInstance();

    CacheUpdateRequest getUpdateRequest() const;
    // Merges the array of the reply; items that it does not name stay.
    void updateCache(JSON::Value items);
    void updateCache(const Items& items);
    // Nothing for an item that is not cached.
    void setItemQuantity(int itemId, int quantity);
    void deleteCache(const std::set<int>& itemIds);
    void resetCache() { items_.clear(); }

    bool hasCache() const { return !items_.empty(); }
    int cacheNum() const { return static_cast<int>(items_.size()); }
    const Items& getCache() const { return items_; }
    // Null when there is none.
    const EvolutionItem* getCacheByID(int itemId) const;

private:
    Items items_;
};
