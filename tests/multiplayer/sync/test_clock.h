// The device's clocks, standing still until the test moves them.
#pragma once

#include "framework/core/util/time_helper.h"

class TestClock {
public:
    TestClock() { pass(0); }
    void pass(double milliseconds) {
        steady_ += milliseconds;
        set(now_ + milliseconds);
    }
    // As the network does: no time passes.
    void set(double now) { tamselBase::util::QVTimeHelper::freezeClocks(now_ = now, steady_); }
    double now() const { return now_; }

private:
    double now_ = 1.7e12, steady_ = 0;
};
