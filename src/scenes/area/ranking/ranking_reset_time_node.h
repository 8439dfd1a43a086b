// How long it is until a ranking begins anew, in its largest whole unit and by the device's own clock. It
// asks nobody for news when the time has come. Views get theirs from RankingUtility::createCoutdownTimer.
#pragma once

#include <cstdint>

#include "engine/scene/node.h"

class RankingResetTimeNode : public engine::Node {
public:
    // Of the states, one of which shows; a number lies within its state.
    enum Tag { kMinutes = 1, kHours, kDays, kNumber, kZero };

    struct Reading {
        Tag unit;
        int value;
        bool operator==(const Reading&) const = default;
    };
    // A minute that has begun counts.
    static Reading read(std::int64_t secondsLeft);

    // In seconds since the epoch. Null without its background.
    static RankingResetTimeNode* create(std::int64_t resetTime);
    // What shows once the time has come.
    void setZeroVisbleNode(engine::Node* node);

private:
    bool createBG();
    void resetTimer(float seconds = 0);
    void showOnly(Tag shown);
    void showOrCreateTimeLabel(const Reading& reading);

    std::int64_t resetTime_ = 0;
};
