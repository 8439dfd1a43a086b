// The fourth page: the player's experience and coins counting up, his rank with a popup when it has risen,
// and then the drops. A touch ends the counting; one after the last drop leaves.
#pragma once

#include <vector>

#include "battle/results/counting_num.h"
#include "battle/results/exp_gauge.h"
#include "battle/results/result_page.h"
#include "battle/results/user_resulst_drop_layer.h"

class ResultUserLayer : public ResultPage,
                        public BattleResultParts::ExpGauge::animationEndHandler,
                        public BattleResultParts::ExpGauge::gainMaxHandler {
public:
    // Null without the header, which knows where the player stood before the battle.
    static ResultUserLayer* create(BattleResultLayer* sequencer, const BattleClearResultData& result);

    void touchEnded(engine::Touch*, engine::Event*) override;
    void gainMaxCallback(int tag) override;
    void gaugeAnimEndCallback(int tag) override;

private:
    enum class Stage { Counting, RankUp, Drops };

    bool build();
    void addGains(engine::Node* frame, int exp);
    void addRank(engine::Node* frame, int rank, int expBefore, int gained);
    void addDrops(const engine::Node* frame);
    void showRank(int rank);

    void startUserStatusAnimation();
    void finishUserStatusAnimation();
    void createRankupPopup();
    void popupClose(engine::Object*);
    void popupDelete();
    void openDrops();

    Stage mStage = Stage::Counting;
    int mStartRank = 0, mShownRank = 0, mTargetRank = 0;

    // Descendants.
    engine::BitmapLabel* mRankLabel = nullptr;
    BattleResultParts::ExpGauge* mGauge = nullptr;  // null while the ranks are not known
    std::vector<BattleResultParts::CountingNum*> mCounts;
    engine::Node* mPopup = nullptr;  // while it shows
    BattleResultParts::UserResulstDropLayer* mDrops = nullptr;
};
