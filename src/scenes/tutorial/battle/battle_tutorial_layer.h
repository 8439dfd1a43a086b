// One try at one round of the tutorial battle: a real battle that asks the round's script what may happen,
// and lends it the guide's speech, spotlights and hands. There is one of each at most.
#pragma once

#include "app/guide/spotlight_layer.h"
#include "app/guide/zq_tutorial_message_layer.h"
#include "battle/engine/battle_scene.h"

class BattleTutorialRoundOperator;

// What a round asks of the scene that holds it.
class ITutorialBattleController {
public:
    virtual ~ITutorialBattleController() = default;
    // Both replace the layer that asks, which lives on until the frame's end.
    virtual void requestNextBattle() = 0;
    virtual void requestRoundRetry() = 0;
    // The guide has said his last word.
    virtual void finshedTutorial() = 0;
};

// Keeps the touches within its box from all that comes after it.
class ExclusiveTouchLayer : public engine::Layer {
public:
    static ExclusiveTouchLayer* create();
    bool touchBegan(engine::Touch* touch, engine::Event* event) override;
};

class BattleTutorialLayer : public BattleScene {
public:
    enum SPOTLIGHT_TYPE { kOnOwnUnit, kOnEnemy, kOnBoss };

    // Both outlive it. The round is opening then.
    static BattleTutorialLayer* create(ITutorialBattleController* controller,
                                       BattleTutorialRoundOperator* roundOperator);
    BattleTutorialRoundOperator& roundOperator() const { return *mRoundOperator; }

    // ---- Where it differs from other battles

    bool isTutorial() const override { return true; }
    BattleContext* createContext() override;
    void initMyCharacters() override;
    void mInsertEnemyOrder() override;
    void onSmash(BattleUnitData* unit) override;
    bool mCanHirameki() override;
    void onActionEndProcessLast() override;
    void nextSceneDo() override;
    void mFinishQuest() override;
    void mFinalizeSceneToMyPage() override;

    void requestRetryRound();
    void reborn() { mRebornMyCharacters(); }
    bool canAttackSkill(const BattleUnitData& unit, const BattleUnitData* target,
                        const Battle::SkillInfo* skill) {
        return mIsInSkillRange(&unit, target, skill, 0);
    }

    // ---- The guide's speech. Whoever waits for it sets himself as its listener.

    ZQTutorialMessageLayer* showMessageLayer(const std::vector<std::string>& pages);
    ZQTutorialMessageLayer* showGameOverMessage();
    ZQTutorialMessageLayer* getMessageLayer() const { return mMessageLayer; }
    void removeMessageLayer();

    // ---- Spotlights. Each darkens the screen if it is not dark yet, and gives its id.

    SpotlightLayer* showGrayout();
    int showSpotLight(const BattleUnitData& unit, SPOTLIGHT_TYPE type);
    // With a hand that taps on the unit.
    int showSpotLightTapNavi(const BattleUnitData& unit, SPOTLIGHT_TYPE type);
    // The rectangle's origin is its middle.
    int showSpotlight(const engine::Rect& rect);
    // With all its spotlights and hands.
    void removeGrayoutNode();

    // ---- Hands

    void showArrowOnGrayout(engine::Point point);
    void showTapNaviOnGrayout(const BattleUnitData& unit);
    void showTapNavi(engine::Point point);
    void removeTapNavi();
    void showOhazikiNavi(const BattleUnitData& unit);
    void removeOhazikiNavi();

private:
    void initialize(ITutorialBattleController* controller, BattleTutorialRoundOperator* roundOperator);

    ITutorialBattleController* mController = nullptr;
    BattleTutorialRoundOperator* mRoundOperator = nullptr;

    // Its children, null while they are not there.
    ZQTutorialMessageLayer* mMessageLayer = nullptr;
    SpotlightLayer* mSpotlightLayer = nullptr;
    engine::Node *mOhazikiNavi = nullptr, *mTapNavi = nullptr;
};
