// What the row of an active skill says, and where: the same in the skill lists and in the battle.
#pragma once

#include <string>

#include "client/base/zq_common_constants.h"
#include "engine/scene/node.h"

struct ActiveSkillRow {
    // Onto a row that has its background. The icon may be null.
    void drawOn(engine::Node* row, engine::Node* icon, int z) const;

    std::string name, description;
    int rarity = 0, level = 0;
    int cooperate = 0;  // percent
    int needGp = 0;
    ZQCommonConstants::kWeapon weapon{};
};
