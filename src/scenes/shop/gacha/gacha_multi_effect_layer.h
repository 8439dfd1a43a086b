// The effect of ten draws: the summoning with a soul for each, a board on which they open one after another,
// a presentation of each unit that is new, and at last the bonus.
#pragma once

#include <span>
#include <vector>

#include "battle/results/drop_chain.h"
#include "scenes/shop/gacha/gacha_effect.h"
#include "scenes/shop/gacha/gacha_info.h"

class GachaMultiEffectLayer : public GachaEffect, public BattleResultParts::DropChain {
public:
    GachaMultiEffectLayer() : DropChain(static_cast<engine::Node&>(*this)) {}
    // Of more than ten results ten show. Null without any, for a unit that is not cached, and without the
    // summoning's animation.
    static GachaMultiEffectLayer* create(std::span<const GachaResultInfo> results,
                                         const GachaBonusInfo& bonus, bool friendOffer);

    void onPlayEnd(SSPlayer* intro, SSPlayEndEventArgs*) override;
    void touchEnded(engine::Touch*, engine::Event*) override;
    // The last icon has opened.
    void appearEnd() override;

private:
    enum class Phase { Summoning, Waiting, Opening, Finished, Closing };

    bool build(std::span<const GachaResultInfo> results, bool friendOffer);
    void startWhiteFade();
    void setupIcons();
    void bonusEffectEnd() { phase_ = Phase::Finished; }
    void close();
    void removeResult();

    Phase phase_ = Phase::Summoning;
    GachaBonusInfo bonus_;
    engine::Node* board_ = nullptr;                    // a child
    std::vector<BattleResultParts::DropIcon*> icons_;  // the board's
};
