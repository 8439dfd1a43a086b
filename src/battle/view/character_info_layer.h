// The status card of a unit or an enemy in the battle: its picture, numbers, weapon, tribe and skills, as
// they are when it is made. It has no buttons.
#pragma once

#include "engine/scene/layer.h"

class BattleUnitData;
class BattleViewContext;

class CharacterInfoLayer : public engine::Layer {
public:
    // Null when either is.
    static CharacterInfoLayer* createLayer(const BattleUnitData* unit, const BattleViewContext* context);

private:
    bool initialize(const BattleUnitData& unit);
};
