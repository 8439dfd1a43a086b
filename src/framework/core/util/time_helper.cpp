#include "framework/core/util/time_helper.h"

#include <sys/time.h>

std::atomic<std::int64_t> XDiffTime{0};

namespace tamselBase::util {

namespace {
constexpr double kNotHeld = -1;
std::atomic<double> heldMilliseconds{kNotHeld};
}  // namespace

long QVTimeHelper::time() {
    return static_cast<long>(deviceSeconds() + XDiffTime.load());
}

void QVTimeHelper::holdMilliTime(double milliseconds) {
    heldMilliseconds = milliseconds;
}

double QVTimeHelper::getMilliTimeAsDouble() {
    if (const double held = heldMilliseconds; held != kNotHeld) return held;
    timeval now;
    gettimeofday(&now, nullptr);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_usec) * 0.001;
}
std::int64_t QVTimeHelper::getMilliTime() {
    return static_cast<std::int64_t>(getMilliTimeAsDouble());
}

std::tm* QVTimeHelper::localTime(const long* time, std::tm* out) {
    tzset();  // localtime_r alone stays with the zone of its first call
    return time && out ? localtime_r(time, out) : nullptr;
}
std::tm* QVTimeHelper::gmtime(const long* time, std::tm* out) {
    return time && out ? gmtime_r(time, out) : nullptr;
}
long QVTimeHelper::mktime(std::tm* fields) {
    return std::mktime(fields);
}

}  // namespace tamselBase::util
