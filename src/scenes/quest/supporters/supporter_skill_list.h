// The skills of a supporter's unit as a small scrolling list, in black for a light paper: the card's support
// skill and combo, then the unit's own.
#pragma once

#include "client/quests/supporter_info.h"
#include "engine/scene/node.h"

// It hangs below the title, and is as wide.
void addSupporterSkillList(engine::Node* title, const SupporterInfo::Card& card);
