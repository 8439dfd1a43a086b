// Clocks of the game's logic: the server's time for what expires or is shown as a date, the device's in
// milliseconds for what is measured.
#pragma once

#include <atomic>
#include <cstdint>
#include <ctime>

// Seconds to add to the device's clock to get the server's. Set when the server has told its time.
extern std::atomic<std::int64_t> XDiffTime;

namespace tamselBase::util {

class QVTimeHelper {
public:
    // Seconds since the epoch by the server's clock.
    static long time();
    // The device's own clock, not corrected.
    static std::int64_t getMilliTime();
    static std::int64_t deviceSeconds() { return getMilliTime() / 1000; }
    static double getMilliTimeAsDouble();
    // For driven games: from now on the device's clock shows this time, until it is told another.
    static void holdMilliTime(double milliseconds);

    // Null when an argument is null.
    static std::tm* localTime(const long* time, std::tm* out);
    static std::tm* gmtime(const long* time, std::tm* out);
    static long mktime(std::tm* fields);
};

}  // namespace tamselBase::util
