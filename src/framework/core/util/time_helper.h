// Clocks for the game's logic. Use the server's clock for expiry times and displayed dates, the device's
// clock for timestamps in requests and messages, and the steady clock for measuring durations.
#pragma once

#include <atomic>
#include <cstdint>
#include <ctime>

// Server time minus device time, in seconds. Updated when the server sends its time.
extern std::atomic<std::int64_t> XDiffTime;

namespace tamselBase::util {

class QVTimeHelper {
public:
    // Returns the server time in seconds since the epoch.
    static long time();
    // Return the device's own time, which may jump: the network and the player can change it at any time.
    static std::int64_t getMilliTime();
    static std::int64_t deviceSeconds() { return getMilliTime() / 1000; }
    static double getMilliTimeAsDouble();
    // Returns the time of a steady clock, which never goes back and keeps running while the phone is asleep.
    static double getSteadyMilliTime();
    // Freezes the device's clock and the steady clock at the given times. Call this again to advance them.
    // For test drivers that step the game frame by frame.
    static void freezeClocks(double milliseconds, double steadyMilliseconds);

    // `localTime` and `gmtime` return null if an argument is null.
    static std::tm* localTime(const long* time, std::tm* out);
    static std::tm* gmtime(const long* time, std::tm* out);
    static long mktime(std::tm* fields);
};

}  // namespace tamselBase::util
