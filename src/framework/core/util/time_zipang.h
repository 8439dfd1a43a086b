// A stopwatch on the device's clock, in milliseconds. One thread may restart it while another reads it.
#pragma once

#include <atomic>

#include "framework/core/util/time_helper.h"

namespace tamselBase::util {

class time_zipang {
public:
    void restart() { start_ = QVTimeHelper::getMilliTimeAsDouble(); }
    double elapsed() const { return QVTimeHelper::getMilliTimeAsDouble() - start_; }

private:
    std::atomic<double> start_ = QVTimeHelper::getMilliTimeAsDouble();
};

}  // namespace tamselBase::util
