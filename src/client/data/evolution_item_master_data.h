// The master data of evolution items: their names, and what several of a kind unite into. Read after the
// resource download. GL thread only.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "client/base/json.h"

class EvolutionItemMasterData {
public:
    struct EvolutionItemBaseInfo {
        std::uint64_t id = 0;
        std::string name;
        std::int64_t next_evolution_item_id = 0;  // 0: they do not unite
        int required_quantity = 0;                // for one of the next
    };

    // Reads the master unless it is read. setInitializeFlag(false) makes it read it again.
    static void initialize();
    static void setInitializeFlag(bool isRead);

    // An empty record for an unknown item.
    static EvolutionItemBaseInfo getBaseInfo(std::uint64_t id);

private:
    static EvolutionItemBaseInfo createItemMasterInfo(JSON::Value json);

    static bool s_initialize;
    static std::vector<EvolutionItemBaseInfo> s_base_info;
};
