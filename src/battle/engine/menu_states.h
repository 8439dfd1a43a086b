// The states that lay a menu over the battle, which stands still meanwhile. Each makes its layer, listens to
// it, and takes it away again.
#pragma once

#include "battle/engine/battle_state_base.h"
#include "battle/view/battle_continue_layer.h"
#include "battle/view/battle_footer.h"
#include "battle/view/battle_menu_layer.h"
#include "battle/view/skill_info_layer.h"

// ---- For the states that open them

// False when this kind of battle has no such menu.
bool changeSkillMenuState(BattleContext& context, BattleUnitData* unit, bool fromOperating);
// Null switches the units' buttons off.
void setFooterListener(BattleViewController& view, BattleUnitFooterEventListener* listener);
// Null for a button that is nobody's.
BattleUnitData* unitOfFooterButton(int index);

// ---- In the player's turn

// Closed by a touch beside it and by the back key.
class TurnMenuState : public BattleStateBase {
public:
    void onTouchBeganImpl(engine::Touch*) override { close(); }
    void onClickedBackKeyImpl() override { close(); }

protected:
    void close();
};

class ShowOptionMenuState : public BattleState<EBattleState::ShowOptionMenu, TurnMenuState>,
                            public BattleMenuLayerEventListener {
public:
    void onEnterImpl(EBattleState previous) override;
    void onExitImpl(EBattleState next) override;

    void onOptionClose() override { close(); }
    void onKindViewOn() override { setKindVisible(true); }
    void onKindViewOff() override { setKindVisible(false); }
    void onVibOn() override;
    void onVibOff() override { setVibration(false); }
    void changedBGMSlider(float volume) override;
    void changedSESlider(float volume) override;
    void onGiveUp() override;
    void onGiveUpCancel() override { close(); }

private:
    void setKindVisible(bool visible);
    void setVibration(bool on);
};

class ShowSkillMenuState : public BattleState<EBattleState::ShowSkillMenu, TurnMenuState>,
                           public SkillInfoLayerEventListener {
public:
    // `fromOperating`: the unit may act, so a skill can be chosen.
    void initializeParam(BattleUnitData* unit, bool fromOperating);

    void onEnterImpl(EBattleState previous) override;
    void onExitImpl(EBattleState next) override;
    void onTouchBeganImpl(engine::Touch* touch) override;

    void onSkillInfoClose() override { close(); }
    void onSkillInfoSelect(std::uint64_t skillId, std::uint64_t userSkillId) override;

private:
    BattleUnitData* mUnit = nullptr;
    bool mFromOperating = false;
    SkillInfoLayer* mLayer = nullptr;  // the scene's, while it is open
};

// The footer's buttons turn from unit to unit.
class ShowUnitMenuState : public BattleState<EBattleState::ShowUnitMenu, TurnMenuState>,
                          public BattleUnitFooterEventListener {
public:
    void setUnitData(BattleUnitData* unit) { mUnit = unit; }

    void onEnterImpl(EBattleState previous) override;
    void onExitImpl(EBattleState next) override;
    void onUnitFooterSelected(int index) override;

private:
    BattleUnitData* mUnit = nullptr;
};

class ShowEnemyMenuState : public BattleState<EBattleState::ShowEnemyMenu, TurnMenuState> {
public:
    void setEnemyData(BattleUnitData* enemy) { mEnemy = enemy; }

    void onEnterImpl(EBattleState previous) override;
    void onExitImpl(EBattleState next) override;

private:
    BattleUnitData* mEnemy = nullptr;
};

// ---- After a defeat

class ShowContinueMenuState : public BattleState<EBattleState::ShowMenu>,
                              public BattleContinueLayerEventListener {
public:
    void onEnterImpl(EBattleState previous) override;
    void onExitImpl(EBattleState next) override;
    void onUpdateImpl(float seconds) override;
    void onClickedBackKeyImpl() override;

    void onGiveup() override;
    void onRetry() override;
    void onGotoShop() override;

private:
    void callfuncDelayVisible();

    BattleContinueLayer* mContinueLayer = nullptr;  // the scene's, while it is open
    bool mIsRetrying = false;
};

// The shop lies over the battle, whose frames go on only when it has been closed.
class ShopSceneState : public BattleState<EBattleState::ShopScene> {
public:
    void onEnterImpl(EBattleState previous) override;
    void onUpdateImpl(float seconds) override;

private:
    int mFrameCount = 0;
};
