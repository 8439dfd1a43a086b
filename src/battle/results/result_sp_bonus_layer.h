// The third page of the battle results. Shows the rewards for clearing the quest, for the grade, and for
// winning without a continue. Below them, it lists the rewards for each player's bond with his unit. All
// rewards open one after another. After that, a touch leaves the page.
#pragma once

#include <vector>

#include "battle/results/drop_chain.h"
#include "battle/results/result_page.h"

class ResultSPBonusLayer : public ResultPage, public BattleResultParts::DropChain {
public:
    static ResultSPBonusLayer* create(BattleResultLayer* sequencer, const BattleClearResultData& result);
    ResultSPBonusLayer() : DropChain(static_cast<engine::Node&>(*this)) {}

    void touchEnded(engine::Touch*, engine::Event*) override;
    void appearEnd() override;

private:
    void build();
    BattleResultParts::DropIcon* createIcon(const ResultGetItemInfo& item);
    void createBonusDrop(const ResultGetItemInfo& item, BattleResultParts::SpecialBonus::Kind kind, float x);
    void addBondRows();
    void addBond(const BattleClearResultData::Card& member, float y);
    void appearStart() { openInTurn(mIcons); }

    // Icons in the order in which they open. Owned by the page.
    std::vector<BattleResultParts::DropIcon*> mIcons;
    bool mCanLeave = false;
};
