#include "framework/core/util/time_helper.h"

#include <sys/time.h>

std::atomic<std::int64_t> XDiffTime{0};

namespace tamselBase::util {

namespace {
constexpr double kNotHeld = -1;
std::atomic<double> heldMilliseconds{kNotHeld}, heldSteadyMilliseconds{kNotHeld};
}  // namespace

long QVTimeHelper::time() {
    return static_cast<long>(deviceSeconds() + XDiffTime.load());
}

void QVTimeHelper::holdClocks(double milliseconds, double steadyMilliseconds) {
    heldMilliseconds = milliseconds;
    heldSteadyMilliseconds = steadyMilliseconds;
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

double QVTimeHelper::getSteadyMilliTime() {
    if (const double held = heldSteadyMilliseconds; held != kNotHeld) return held;
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_nsec) * 1e-6;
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
