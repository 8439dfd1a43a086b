#include "game/time_limit.h"

#include <thread>

namespace game {

bool TimeLimit::keepWaiting(double seconds) {
    if (left_ <= 0) {
        std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    } else if (seconds > 0) {
        left_ -= seconds;
        end_ = Clock::now() + (left_ > 0 ? kMaxWorkTime : kGracePeriod);
    }
    return Clock::now() < end_;
}

}  // namespace game
