// The plate at the foot of the battle's screen, with what the player keeps an eye on: the party's HP and
// faces, the loot so far, the chart of elements and, hanging far above, the boss's HP. Its coordinates are
// the screen's.
#pragma once

#include "battle/view/battle_unit_footer.h"

class BattleResultData;
class BattleViewContext;
class HpGauge;

// Which element beats which.
class BattleKindView : public engine::Sprite {
public:
    // Placed above that footer, but not added to it. Null without the picture.
    static BattleKindView* createKindView(const engine::Node* footer);
};

class BattleFooter : public engine::Sprite {
public:
    // With empty gauges. Null without context, result data or picture.
    static BattleFooter* createBattleFooter(BattleViewContext* context, const Battle::UnitList& units,
                                            bool multi);

    HpGauge* getPlayerHpGauge() const { return playerGauge_; }
    // Null in a round without a boss.
    HpGauge* getBossHpGauge() const { return bossGauge_; }
    // For null they show nothing, and are false.
    bool updateDropCount(const BattleResultData* result);
    bool updateExpGold(const BattleResultData* result);
    void setKindViewVisible(bool visible);

    // ---- The faces. New ones are disabled and have no listener.
    void recreateBattleUnitFooter(const Battle::UnitList& units, bool multi);
    void setUnitButtonEnabled(bool enabled) { buttons_->setEnabled(enabled); }
    void setUnitButtonCallback(BattleUnitFooterEventListener* listener) { buttons_->setCallback(listener); }
    void clearUnitButtonCallback() { buttons_->clearCallback(); }
    engine::Point getUnitButtonPosition(int index, bool multi) const {
        return BattleUnitFooter::getIconPosition(index, multi);
    }

    // ---- In a room
    void addWeeahView(engine::Node* yell);
    void addGetItemView(engine::Node* plate);

private:
    bool initialize(BattleViewContext* context, const Battle::UnitList& units, bool multi);
    void addSupporterFrame();
    void addGauges(const BattleResultData& result, const BattleUnitData* boss, bool multi);
    void createNumberSprite(int value, float y);

    // Its children.
    BattleUnitFooter* buttons_ = nullptr;
    BattleKindView* kindView_ = nullptr;
    HpGauge *playerGauge_ = nullptr, *bossGauge_ = nullptr;
};
