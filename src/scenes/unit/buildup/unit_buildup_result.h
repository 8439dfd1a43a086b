// What follows a build-up, over the whole screen: the fusion, the gauge with the levels that it passes, then
// bond and ability if they have risen. Each tap skips ahead; after the last it removes itself.
#pragma once

#include <deque>
#include <vector>

#include "app/widgets/zqss_player.h"
#include "battle/results/exp_gauge.h"
#include "engine/scene/layer.h"
#include "scenes/unit/unit_growth.h"

class UnitBuildupResult : public engine::Layer,
                          public ZQSSPlayerDelegate,
                          public BattleResultParts::ExpGauge::gainMaxHandler,
                          public BattleResultParts::ExpGauge::animationEndHandler {
public:
    class EffectFinishHandler {
    public:
        virtual ~EffectFinishHandler() = default;
        virtual void buildupEffectFinish() = 0;
    };
    // It only chooses the animation; any other value is a plain success.
    enum SuccessKind : int { kSuccess = 0, kGreatSuccess = 1 };

    // The handler is not owned, and is told once. The images are the materials' numbers.
    static UnitBuildupResult* create(const UserCardInfo& before, const UserCardInfo& after, SuccessKind kind,
                                     EffectFinishHandler* handler, const std::vector<std::int64_t>& images);
    using Layer::init;
    bool init(SuccessKind kind, const std::vector<std::int64_t>& images);

    void onPlayEnd(SSPlayer* player, SSPlayEndEventArgs*) override;
    void gainMaxCallback(int) override;
    void gaugeAnimEndCallback(int) override { gaugeDone_ = true; }
    bool touchBegan(engine::Touch*, engine::Event*) override { return true; }
    void touchEnded(engine::Touch*, engine::Event*) override;

private:
    // The unit at one level that it reaches.
    struct UpdateParameter {
        int level;
        UnitStats stats;
    };
    enum VALUE_TYPE { kNewValue = 0, kGain = 1 };

    void viewResultParameter();
    void startGauge();
    void showLevelUp();
    void rewriteUpdateParameter(const UpdateParameter& step);
    void skipGauge();
    void addKizunaAnimation();
    static void createKizunaReplaceImageFileMap(int number, VALUE_TYPE type, SSPlayer::Replacements& map);
    void addAbilityAnimation();
    void finish();

    UserCardInfo before_, after_;
    EffectFinishHandler* handler_ = nullptr;
    std::deque<UpdateParameter> levelSteps_;  // that the gauge has not passed yet
    bool gaugeDone_ = false, bondDone_ = false, abilityDone_ = false;
    engine::Node* panel_ = nullptr;  // both are descendants, once the fusion is over
    BattleResultParts::ExpGauge* gauge_ = nullptr;
};
