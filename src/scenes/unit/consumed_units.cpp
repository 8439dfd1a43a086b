#include "scenes/unit/consumed_units.h"

#include <map>

#include "client/base/json_writer.h"
#include "client/data/skill_cache.h"
#include "client/data/unit_cache.h"
#include "client/data/unit_local_db.h"

namespace {

// Removes the unit's skills from the cache. Reads their ids from the cached unit, because the picked copy may
// be stale: the player may have moved its skills to another unit.
void removeSubUnitSkill(std::uint64_t userCardId) {
    if (const UserCardInfo* const unit = UnitCache::getInstance()->getCacheByID(userCardId))
        for (const std::uint64_t skill : unit->active_skill_ids)
            SkillCache::getInstance()->removeSkill(skill);
}

}  // namespace

std::vector<rules::Unit> unitsForRules(std::span<const UserCardInfo> picks) {
    std::vector<rules::Unit> units;
    for (const UserCardInfo& pick : picks) units.push_back(unitForRules(pick));
    return units;
}

std::string consumedUnitsBody(std::span<const UserCardInfo> picks) {
    std::vector<std::uint64_t> ordinary;
    std::map<std::uint64_t, int> copiesByStack;
    for (const UserCardInfo& pick : picks) {
        if (masterOf(pick).isItemCard)
            ++copiesByStack[pick.id];
        else
            ordinary.push_back(pick.id);
    }

    JsonWriter body(JsonWriter::kIndented);
    if (!ordinary.empty()) body.add("target_ids", ordinary);
    if (!copiesByStack.empty())
        body.add("item_card", [&](JsonWriter& stacks) {
            for (const auto& [id, copies] : copiesByStack) stacks.add(std::to_string(id).c_str(), copies);
        });
    return body.text();
}

void removeConsumedUnits(std::span<const UserCardInfo> picks) {
    std::vector<std::uint64_t> ids;
    for (const UserCardInfo& pick : picks) {
        ids.push_back(pick.id);
        removeSubUnitSkill(pick.id);
    }
    UnitCache::getInstance()->deleteCache(ids);
}
