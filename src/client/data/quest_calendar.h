// Events and weekday stages follow Thailand's calendar (UTC+7) by the server's clock, wherever the phone is.
#pragma once

struct QuestCalendar {
    static constexpr int kMinutesPerHour = 60;

    static QuestCalendar now();
    static constexpr int minutesOf(int hour, int minute) { return hour * kMinutesPerHour + minute; }

    int day = 0;      // since the epoch
    int weekday = 0;  // 0 is Sunday
    int minuteOfDay = 0;
};
