#include "battle/engine/battle_state_base.h"

#include <array>

#include "battle/engine/battle_context.h"
#include "battle/engine/battle_scene.h"
#include "battle/view/battle_view_controller.h"

const char* nameOf(EBattleState state) {
    static constexpr std::array kNames{"Init",
                                       "RoundStart",
                                       "HeadOrTail",
                                       "TurnStart",
                                       "FieldEvent",
                                       "OperateSelect",
                                       "OperatingPlayer",
                                       "UnitAttack(Battle)",
                                       "UnitAttackEnd(BattleEnd)",
                                       "TurnEnd",
                                       "ShowMenu",
                                       "ShowOptionMenu",
                                       "ShowSkillMenu",
                                       "ShowUnitMenu",
                                       "ShowEnemyMenu",
                                       "ShopScene",
                                       "BattleResult",
                                       "BattleResultLose",
                                       "BattleResultClearWait",
                                       "BattleResultClear",
                                       "RoundClear",
                                       "WaitSync",
                                       "WaitContinue",
                                       "WaitQuestResult",
                                       "MemberLostConnection",
                                       "MultiDialogShowing",
                                       "MultiFatalErrorOccurred",
                                       "MultiGuestLostConnectionOccurred",
                                       "MultiHostLostConnectionOccurred",
                                       "TutorialExplain",
                                       "TutorialGameOver",
                                       "TutorialGameClear",
                                       "SmashPractice_Result",
                                       "DebugStop",
                                       "Null",
                                       "Invalid"};
    static_assert(kNames.size() == static_cast<std::size_t>(EBattleState::Invalid) + 1);
    return kNames.at(static_cast<std::size_t>(state));
}

void BattleStateBase::onUpdate(float seconds) {
    scene().mStateTime += seconds;
    view().updateZoom(seconds);
    onUpdateImpl(seconds);
}

BattleScene& BattleStateBase::scene() const {
    return *mContext->getScene();
}

BattleViewController& BattleStateBase::view() const {
    return *mContext->getViewController();
}
