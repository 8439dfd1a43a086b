// Clocks of the game's logic: the server's time for what expires or is shown as a date, the device's for what
// is sent with a date, and a steady one for what is measured.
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
    // The device's own clock, not corrected. The network and the player set it whenever they like.
    static std::int64_t getMilliTime();
    static std::int64_t deviceSeconds() { return getMilliTime() / 1000; }
    static double getMilliTimeAsDouble();
    // Milliseconds that only grow, also while the phone sleeps.
    static double getSteadyMilliTime();
    // For driven games: from now on the device's clock and the steady one show these times, until they are
    // told others.
    static void freezeClocks(double milliseconds, double steadyMilliseconds);

    // Null when an argument is null.
    static std::tm* localTime(const long* time, std::tm* out);
    static std::tm* gmtime(const long* time, std::tm* out);
    static long mktime(std::tm* fields);
};

}  // namespace tamselBase::util
