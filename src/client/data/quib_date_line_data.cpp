#include "client/data/quib_date_line_data.h"

#include <chrono>

#include "framework/core/platform/log.h"
#include "framework/core/util/time_helper.h"

namespace {

using tamselBase::util::QVTimeHelper;

constexpr tamselBase::ModuleLog logError{"DateLineData", 6};
constexpr std::int64_t kNoClock = -1;

}  // namespace

QuibDateLineData* QuibDateLineData::sharedData() {
    static QuibDateLineData data;
    return &data;
}

void QuibDateLineData::initialize() {
    dayStart_ = QVTimeHelper::time();
    if (dayStart_ == kNoClock) logError("%s: std::time(NULL) == -1", "initialize");
    dayEnd_ = nextDayEnd(dayStart_);
}

bool QuibDateLineData::hasDayChanged() const {
    const std::int64_t now = QVTimeHelper::time();
    return now != kNoClock && (now < dayStart_ || now > dayEnd_);
}

std::int64_t QuibDateLineData::nextDayEnd(std::int64_t time) {
    using namespace std::chrono;
    constexpr hours kDayEnd{19};
    return seconds(floor<days>(seconds(time) - kDayEnd) + days(1) + kDayEnd).count();
}
