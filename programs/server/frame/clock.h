// The one clock behind every time that the server keeps or tells. Tests set it.
#pragma once

#include <cstdint>
#include <ctime>
#include <optional>

namespace server {

using Seconds = std::int64_t;  // a span, or a time since 1970

inline constexpr Seconds kMinute = 60;
inline constexpr Seconds kHour = 60 * kMinute;
inline constexpr Seconds kDay = 24 * kHour;
inline constexpr int kDaysPerWeek = 7;

// The calendar's days turn at midnight of UTC+7.
inline constexpr Seconds kAheadOfUtc = 7 * kHour;
constexpr std::int64_t dayOf(Seconds time) {
    return (time + kAheadOfUtc) / kDay;
}

class Clock {
public:
    Seconds now() const { return fixedTime_.value_or(std::time(nullptr)) + shift_; }

    void setFixedTime(Seconds time) { fixedTime_ = time, shift_ = 0; }
    void shift(Seconds span) { shift_ += span; }

private:
    std::optional<Seconds> fixedTime_;
    Seconds shift_ = 0;
};

}  // namespace server
