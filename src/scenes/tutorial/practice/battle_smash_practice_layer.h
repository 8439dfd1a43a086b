// The board of one try at the practice: a battle with one unit, no enemy, and a ring to stop in.
#pragma once

#include "battle/engine/battle_scene.h"

class BattleSmashPracticeLayerEventListener {
public:
    virtual ~BattleSmashPracticeLayerEventListener() = default;
    // The unit has come to rest.
    virtual void requestInTarget() = 0;
    virtual void requestOutTarget() = 0;
    // The try is over.
    virtual void requestRetryPractice() = 0;
    virtual void requestShowOhazikiNavi(const BattleUnitData& unit) = 0;
    virtual void requestHiddenOhazikiNavi() = 0;
};

class BattleSmashPracticeLayer : public BattleScene {
public:
    // Pixels: the ring is so much wider than the unit, all round.
    static float getSucceedDistance() { return SUCCEED_DISTANCE; }
    static void setSucceedDistance(float distance) { SUCCEED_DISTANCE = distance; }

    // The listener outlives it. The first of a visit waits for the start page, and shows a hand.
    static BattleSmashPracticeLayer* create(BattleSmashPracticeLayerEventListener* listener, bool firstBoot);

    // ---- For the scene

    void callbackStartPageOK();
    // False only while it waits for the unit to be taken up.
    bool isNowOperate() const;
    // Freezes it for good.
    void waitBattleLayer();

    // ---- For its states

    void initializeBGM();
    void initializeFloor();
    void disableAppear();
    void requestShowOhazikiNavi();
    void requestHiddenOhazikiNavi() { mListener->requestHiddenOhazikiNavi(); }
    void onEnterUnitAttackEnd();
    void gotoNextRound() { mListener->requestRetryPractice(); }

    // ---- Where it differs from other battles

    void initScene() override;
    BattleContext* createContext() override;
    bool isSmashPractice() const override { return true; }
    void mUpdateComboView() override {}
    bool mCanHirameki() override { return false; }

private:
    static inline float SUCCEED_DISTANCE = 40;

    void initializeTarget();

    BattleSmashPracticeLayerEventListener* mListener = nullptr;
    engine::Node* mTargetMark = nullptr;   // on the field layer
    engine::Node* mInstruction = nullptr;  // goes before a page covers the board: it would shine through
    bool mIsFirstBoot = false;
};
