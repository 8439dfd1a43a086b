// The second lesson: a tap stops the unit, and a beaten enemy leaves drop points.
#include "scenes/tutorial/battle/battle_tutorial_layer.h"
#include "scenes/tutorial/battle/rounds.h"

namespace {

const std::vector<Speech> kHowToStop{{468, 471}, {472, 474}};
constexpr Speech kTryAgain{475, 476}, kWellStopped{477, 479}, kKeepGoing{480}, kDropPoints{481, 484};

// The damage of an action becomes final only after this is asked.
bool isBeaten(const BattleUnitData* enemy) {
    return enemy && (enemy->mIsFallen || enemy->mIsDying || enemy->mPendingDamage >= enemy->mHp);
}

}  // namespace

EBattleState BattleTutorialRound2::onChangeStateOperateSelect() {
    switch (step()) {
        case kBegins:
            mIsFreeSelection = false;
            if (!mIsExplained) return explain(kHowToStop, kIntro);
            [[fallthrough]];
        case kIntroRead:
            mHasSmashed = false;
            mLayer->showOhazikiNavi(getMainUnitData());
            setStep(kFlick);
            break;
        case kPraiseRead:
            mIsFreeSelection = true;
            setStep(kFreePlay);
            break;
    }
    return OperateSelect;
}

EBattleState BattleTutorialRound2::onChangeStateUnitAttack() {
    mIsFreeSelection = true;
    return BattleTutorialRoundOperator::onChangeStateUnitAttack();
}

EBattleState BattleTutorialRound2::onChangeStateUnitAttackEnd() {
    const bool hasWon = isBeaten(getTopEnemy());
    if (step() == kFlick && !mHasSmashed) return explain({kTryAgain}, kMissed);
    if (step() == kFlick) return explain({kWellStopped, hasWon ? kDropPoints : kKeepGoing}, kPraise);
    if (step() == kFreePlay && hasWon) return explain({kDropPoints}, kPraise);
    return UnitAttackEnd;
}

void BattleTutorialRound2::onFinishMessageLayer() {
    switch (step()) {
        case kIntro:
            return setStep(kIntroRead);
        case kPraise:
            return setStep(kPraiseRead);
        case kMissed:
            setStep(kRetried);
            mIsExplained = true;
            return retry();
    }
}
