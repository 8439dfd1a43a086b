// The golden numbers of the score page: those whose digits fall in one after another from the right, and
// still ones that fade and scale as a whole. A negative value shows as 0.
#pragma once

#include <string>
#include <vector>

#include "battle/results/result_parts.h"
#include "engine/scene/layer.h"

// Its position is the middle of its last digit. Each digit's animation calls for the next by a cue.
class AnimationNumberBase : public engine::Layer, public ZQSSPlayerDelegate {
public:
    void start() { mPlayers.front()->play(); }
    // Also of one that was never started.
    void fourceFinish();
    void onUserData(SSPlayer* player, SSUserDataEventArgs* args) override;

protected:
    // The spacing is a factor of the usual one. Null without the animation.
    template <class Number>
    static Number* make(int value, const char* animation, float spacing) {
        return engine::createWith<Number>(
            [&](AnimationNumberBase& number) { return number.build(value, animation, spacing); });
    }

private:
    bool build(int value, const char* animation, float spacing);
    ZQSSPlayer* createDigitPlayer();
    void appendNextDigit(const std::string& cue);

    std::string mDigits;  // from the right
    std::string mAnimation;
    float mSpacing = 0;
    std::vector<ZQSSPlayer*> mPlayers;  // children: those that have come so far
};

class AnimationNumberSmall : public AnimationNumberBase {
public:
    static AnimationNumberSmall* create(int value);
};

class AnimationNumberBig : public AnimationNumberBase {
public:
    static AnimationNumberBig* create(int value);
};

class AnimationNumberScore : public AnimationNumberBase {
public:
    static AnimationNumberScore* create(int value);
};

// Transparent at first, and held at its right end. 0 is "unranked", and has no digits.
class RankingNumberSprite : public BattleResultParts::FadingSprite {
public:
    static RankingNumberSprite* create(int value);
    int getDigitCount() const { return static_cast<int>(getChildrenCount()); }

private:
    bool initWithDigits(int value);
};
