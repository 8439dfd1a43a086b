// The player's turn, before a unit is taken up: a touch aims one of his, or opens what there is to know of
// another, or the menu.
#pragma once

#include <vector>

#include "battle/engine/battle_state_base.h"
#include "battle/view/battle_footer.h"

class OperateSelectState : public BattleState<EBattleState::OperateSelect>,
                           public BattleUnitFooterEventListener {
public:
    static constexpr float kSelectionRadius = 27.4f;

    void onEnterImpl(EBattleState previous) override;
    void onExitImpl(EBattleState next) override;
    void onTouchBeganImpl(engine::Touch* touch) override { processTouch(touch); }
    void onUnitFooterSelected(int index) override;

protected:
    // Points are the screen's.
    virtual void processTouch(engine::Touch* touch);
    virtual bool isMenuTouched(engine::Point point) const;
    // The standing units under a finger, in the world's order.
    std::vector<b2Body*> findSelectableBodyOnPoint(engine::Point point) const;
    // Null when none of them may act now.
    b2Body* findOperatableBody(const std::vector<b2Body*>& bodies) const;

    // At once, so that the same touch goes on as the pull.
    void startAiming(b2Body* body, engine::Point touch);
    void changeEnemyMenuState(BattleUnitData* enemy);
};
