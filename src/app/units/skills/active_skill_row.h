// The contents and layout of a row that shows an active skill. Used by the skill lists and the battle.
#pragma once

#include <string>

#include "client/base/zq_common_constants.h"
#include "engine/scene/node.h"

struct ActiveSkillRow {
    // Adds the contents to a row that already has its background. `icon` may be null.
    void drawOn(engine::Node* row, engine::Node* icon, int z) const;

    std::string name, description;
    int rarity = 0, level = 0;
    int cooperate = 0;  // chance of joining an ally's strike, in percent
    int needGp = 0;
    ZQCommonConstants::kWeapon weapon{};
};
