// The first page: the most valuable unit in the limelight with its double experience, and a panel for each of
// the others. Each touch completes one stage: the entrance, the MVP's gauge, the panels; the next one leaves.
#pragma once

#include <vector>

#include "battle/results/result_page.h"
#include "battle/results/unit_result_normal.h"

class ZQSSPlayer;

class ResultMVPLayer : public ResultPage,
                       public BattleResultParts::ExpGauge::gainMaxHandler,
                       public BattleResultParts::ExpGauge::animationEndHandler {
public:
    // Null when the MVP is neither the player's nor on the field.
    static ResultMVPLayer* create(BattleResultLayer* sequencer, const BattleClearResultData& result);

    void touchEnded(engine::Touch*, engine::Event*) override;
    void gainMaxCallback(int tag) override;
    void gaugeAnimEndCallback(int tag) override;

private:
    using Card = BattleClearResultData::Card;
    struct Panel {
        BattleResultParts::UnitResultNormal* node;
        engine::Point place;
        float delay;  // of its entrance
    };

    bool build();
    const MasterCardInfo* findMvp() const;
    void addBackgroundAndImage(const MasterCardInfo& mvp);
    bool addStatusFrame(const MasterCardInfo& mvp);
    void addOwnerStrip(const Card* member);
    void addLevelAndGauge(const Card& member);
    void addPanels();

    // Each `finish` is false when that stage was over already.
    bool finishMvpImageAction();
    bool finishMvpAction();
    void endFrameEntrance();
    void startMvpGauge();
    bool finishMvpGauge();
    void otherUnitViewStart();
    void finishPanels();

    void createMvpLevelUpAction();
    void setMvpLevelLabel(int level);

    int mShownLevel = 0, mLevelAfter = 0, mMaxLevel = 0;
    bool mIsEntering = true, mHasOthersStarted = false, mIsAllShown = false;

    // Descendants. All but the frame may be missing.
    engine::Sprite* mFrame = nullptr;
    engine::Sprite* mImage = nullptr;
    ZQSSPlayer* mBackgroundEffect = nullptr;
    ZQSSPlayer* mCrown = nullptr;
    ZQLabelTTF* mLevelLabel = nullptr;
    BattleResultParts::ExpGauge* mGauge = nullptr;
    BattleResultParts::RankupAnimation* mLevelUpBadge = nullptr;
    std::vector<Panel> mPanels;
};
