// The row of faces in the battle's footer, one button for each unit of the party. Disabled until a state
// enables it.
#pragma once

#include "battle/rules/battle_types.h"
#include "engine/ui/menu.h"

class BattleUnitFooterEventListener {
public:
    virtual ~BattleUnitFooterEventListener() = default;
    // The unit's index in the party.
    virtual void onUnitFooterSelected(int index) = 0;
};

class BattleUnitFooter : public engine::Menu {
public:
    // Each unit is given its face, to show its enchantments on.
    static BattleUnitFooter* createBattleUnitFooter(const Battle::UnitList& units, bool multi);
    static engine::Point getIconPosition(int index, bool multi);

    void setCallback(BattleUnitFooterEventListener* listener) { listener_ = listener; }
    void clearCallback() { listener_ = nullptr; }

private:
    bool initialize(const Battle::UnitList& units, bool multi);
    void callbackUnit(engine::Object* sender);

    BattleUnitFooterEventListener* listener_ = nullptr;
};
