// The game's day ends at 19:00 UTC, two at night in Thailand. This remembers the day for which the player's
// data were loaded, so that a screen can notice the next and start over. Seconds of the server's clock.
#pragma once

#include <cstdint>

class QuibDateLineData {
public:
    // Initialised at the first call.
    static QuibDateLineData* sharedData();

    // The day starts now and lasts until the next line.
    void initialize();
    // Also when the clock has gone back.
    bool hasDayChanged() const;

    // The first line later than this time.
    static std::int64_t nextDayEnd(std::int64_t time);

private:
    QuibDateLineData() { initialize(); }

    std::int64_t dayStart_ = 0;
    std::int64_t dayEnd_ = 0;
};
