// A clock for tests. Time passes only when the test moves it.
#pragma once

#include "framework/core/util/time_helper.h"

class TestClock {
public:
    TestClock() { pass(0); }
    void pass(double milliseconds) {
        steady_ += milliseconds;
        set(now_ + milliseconds);
    }
    // Sets the date and time, like a correction from the network. The monotonic clock doesn't change.
    void set(double now) { tamselBase::util::QVTimeHelper::freezeClocks(now_ = now, steady_); }
    double now() const { return now_; }

private:
    double now_ = 1.7e12, steady_ = 0;
};
