#include "client/data/quest_calendar.h"

#include <chrono>

#include "framework/core/util/time_helper.h"

QuestCalendar QuestCalendar::now() {
    using namespace std::chrono;
    constexpr hours kAheadOfUtc{7};
    const sys_seconds time{seconds(tamselBase::util::QVTimeHelper::time()) + kAheadOfUtc};
    const sys_days day = floor<days>(time);
    return {.day = static_cast<int>(day.time_since_epoch().count()),
            .weekday = static_cast<int>(std::chrono::weekday(day).c_encoding()),
            .minuteOfDay = static_cast<int>(floor<minutes>(time - day).count())};
}
