// The device's clock, standing still until the test moves it.
#pragma once

#include "framework/core/util/time_helper.h"

class SetClock {
public:
    SetClock() { pass(0); }
    void pass(double milliseconds) { tamselBase::util::QVTimeHelper::holdMilliTime(now_ += milliseconds); }
    double now() const { return now_; }

private:
    double now_ = 1.7e12;
};
