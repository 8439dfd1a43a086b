// The panel of one unit on the first page: its icon, its name, and its level rising with the gauge. The
// MVP's frame shares its badge and marks.
#pragma once

#include <string>

#include "app/widgets/screen.h"
#include "battle/results/exp_gauge.h"

namespace BattleResultParts {

// "Level up". Flat, and so unseen, until it is started.
class RankupAnimation : public engine::Sprite {
public:
    static RankupAnimation* create();
    void start(float delay);
};

// The number, or "MAX" from the highest level on.
void showLevel(ZQLabelTTF* label, int level, int maxLevel);
void addGainedExp(engine::Node* parent, int gained, const screen::Placement& placement);
// For a unit that has sparked a skill in this battle.
void addInspirationMark(engine::Node* parent, const engine::Point& at);

class UnitResultNormal : public engine::Sprite, public ExpGauge::gainMaxHandler {
public:
    struct CreateParam {
        UserCardInfo unit;      // after the battle
        std::string ownerName;  // empty in single play
        int levelBefore = 0;
        int gainedExp = 0;
        bool isMultiPlay = false;
        bool isInspired = false;
    };

    // Null without its pictures.
    static UnitResultNormal* create(const CreateParam& param);

    void gaugeStart(float delay);
    void fourceFinish();
    void gainMaxCallback(int tag) override;

private:
    bool build(const CreateParam& param);
    void gaugeStartImpl() { mGauge->start(); }
    void createLevelupAction();

    std::int64_t mImageNumber = 0;
    int mShownLevel = 0, mTargetLevel = 0, mMaxLevel = 0;
    bool mHasShownLevelUp = false;
    float mBadgeHeight = 0.25f;  // a share of the panel's
    // Children.
    ExpGauge* mGauge = nullptr;
    ZQLabelTTF* mLevelLabel = nullptr;
};

}  // namespace BattleResultParts
