#include "framework/core/util/time_helper.h"

#include <sys/time.h>

std::atomic<std::int64_t> XDiffTime{0};

namespace tamselBase::util {

namespace {
constexpr double kNotFrozen = -1;
std::atomic<double> frozenMilliseconds{kNotFrozen}, frozenSteadyMilliseconds{kNotFrozen};
}  // namespace

long QVTimeHelper::time() {
    return static_cast<long>(deviceSeconds() + XDiffTime.load());
}

void QVTimeHelper::freezeClocks(double milliseconds, double steadyMilliseconds) {
    frozenMilliseconds = milliseconds;
    frozenSteadyMilliseconds = steadyMilliseconds;
}

double QVTimeHelper::getMilliTimeAsDouble() {
    if (const double frozen = frozenMilliseconds; frozen != kNotFrozen) return frozen;
    timeval now;
    gettimeofday(&now, nullptr);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_usec) * 0.001;
}
std::int64_t QVTimeHelper::getMilliTime() {
    return static_cast<std::int64_t>(getMilliTimeAsDouble());
}

double QVTimeHelper::getSteadyMilliTime() {
    if (const double frozen = frozenSteadyMilliseconds; frozen != kNotFrozen) return frozen;
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) * 1000 + static_cast<double>(now.tv_nsec) * 1e-6;
}

std::tm* QVTimeHelper::localTime(const long* time, std::tm* out) {
    tzset();  // localtime_r may not notice a change of the time zone by itself
    return time && out ? localtime_r(time, out) : nullptr;
}
std::tm* QVTimeHelper::gmtime(const long* time, std::tm* out) {
    return time && out ? gmtime_r(time, out) : nullptr;
}
long QVTimeHelper::mktime(std::tm* fields) {
    return std::mktime(fields);
}

}  // namespace tamselBase::util
