#include "client/data/evolution_item_master_data.h"

#include <algorithm>

#include "client/data/master_folder.h"

bool EvolutionItemMasterData::s_initialize = false;
std::vector<EvolutionItemMasterData::EvolutionItemBaseInfo> EvolutionItemMasterData::s_base_info;

void EvolutionItemMasterData::initialize() {
    if (s_initialize) return;
    s_base_info.clear();
    readMasterData("/container/master_evolution_item/",
                   [](JSON::Value item) { s_base_info.push_back(createItemMasterInfo(item)); });
    s_initialize = true;
}

void EvolutionItemMasterData::setInitializeFlag(bool isRead) {
    s_initialize = isRead;
}

auto EvolutionItemMasterData::getBaseInfo(std::uint64_t id) -> EvolutionItemBaseInfo {
    const auto found = std::ranges::find(s_base_info, id, &EvolutionItemBaseInfo::id);
    return found == s_base_info.end() ? EvolutionItemBaseInfo{} : *found;
}

auto EvolutionItemMasterData::createItemMasterInfo(JSON::Value json) -> EvolutionItemBaseInfo {
    return {.id = JSON::getId(json, "id"),
            .name = JSON::getString(json, "name"),
            .next_evolution_item_id = JSON::getInteger(json, "next_evolution_item_id"),
            .required_quantity = JSON::getInteger32(json, "required_quantity")};
}
