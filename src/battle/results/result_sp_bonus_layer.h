// The third page: the rewards for the clear, the grade and a win without continue, and below them what each
// player's bond with his unit has brought. They open one after another; then a touch leaves.
#pragma once

#include <vector>

#include "battle/results/drop_chain.h"
#include "battle/results/result_page.h"

class ResultSPBonusLayer : public ResultPage, public BattleResultParts::DropChain {
public:
    static ResultSPBonusLayer* create(BattleResultLayer* sequencer, const BattleClearResultData& result);
    ResultSPBonusLayer() : DropChain(static_cast<engine::Node&>(*this)) {}

    void touchEnded(engine::Touch*, engine::Event*) override;
    void appearEnd() override { mIsAllOpen = true; }

private:
    void build();
    BattleResultParts::DropIcon* createIcon(const ResultGetItemInfo& item);
    void createBonusDrop(const ResultGetItemInfo& item, BattleResultParts::SpecialBonus::Kind kind, float x);
    void addBondRows();
    void addBond(const BattleClearResultData::Card& member, float y);
    void appearStart() { openInTurn(mIcons); }

    std::vector<BattleResultParts::DropIcon*> mIcons;  // descendants, in the order in which they open
    bool mIsAllOpen = false;
};
