// The party's bar of HP with its numbers, and the boss's, which is three bars on top of each other. A change
// shows as a stretch of another colour, which grows with every hit until it is settled and shrinks away.
#pragma once

#include "engine/nodes/sprite.h"
#include "engine/scene/layer.h"

class HpGauge : public engine::ColorLayer {
public:
    // Its position is the left end of the bar. A boss's starts at 0, and fills up with its first count.
    static HpGauge* create(int count, int max, bool isBoss);

    // While a boss's bar gives way to the next, counts wait; `finalizeLater` then settles the last of them.
    void mSetCount(int value, bool finalizeLater);
    void mFinalize();
    // The party's numbers hang beside the gauge from now on, in front of what lies over the bar.
    void raiseNumbers(int z);

    int mMax = 0;  // shows with the next count

private:
    void mInit(int count, int max, bool isBoss);
    void mUpdateView(int value, bool finalizeLater);
    void setBarFraction(float fraction);
    void showNumbers(int value);

    // ---- The boss's three bars
    int levelOf(int value) const;
    // The count at which that many bars are full.
    int countOfBars(int bars) const;
    void showLevel(int level);
    void dropToLevel(int level, bool finalizeLater);
    void fillUp(int value);

    // ---- The stretch that has changed
    // How many lengths of the bar that count is.
    float barsOf(int value) const;
    void replaceChangeBar(bool damage);
    // `end` is where it stands on the bar, 0 to 1.
    void mSetBarEffect(int from, int to, float end);
    void mBarEffectFinalize(bool chain);
    void mSetNextBarEffect();

    int mCount = 0;  // as last settled
    int mPendingCount = 0;
    int mBossBarLevel = 0;  // bars that are at least partly filled
    bool mIsBoss = false;
    bool mIsEffectRunning = false, mIsFinalizePending = false;

    // Its children, unless the numbers are raised; only the bar is never null.
    engine::Sprite *mBar = nullptr, *mUnderBar = nullptr, *mChangeBar = nullptr;
    engine::Node* numbers_ = nullptr;
};
