// A stopwatch on the steady clock, in milliseconds. One thread may restart it while another reads it.
#pragma once

#include <atomic>

#include "framework/core/util/time_helper.h"

namespace tamselBase::util {

class time_zipang {
public:
    void restart() { start_ = QVTimeHelper::getSteadyMilliTime(); }
    double elapsed() const { return QVTimeHelper::getSteadyMilliTime() - start_; }

private:
    std::atomic<double> start_ = QVTimeHelper::getSteadyMilliTime();
};

}  // namespace tamselBase::util
