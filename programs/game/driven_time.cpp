#include "game/driven_time.h"

#include <dirent.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <thread>
#include <utility>

#include "framework/core/threading/artillery_std.h"
#include "framework/core/util/time_helper.h"
#include "multiplayer/sync/battle_sync_data.h"

namespace game {

using namespace std::chrono_literals;
using tamselBase::util::QVTimeHelper;
using RealClock = std::chrono::steady_clock;

namespace {

constexpr auto kWaitForNewWork = 2000ms, kWaitToTheEnd = 60'000ms;
constexpr auto kWaitForBroker = 100ms;
constexpr auto kFirstPause = 200us, kMaxPause = 1600us;  // between two checks

using Line = std::array<char, 48>;

// Returns the beginning of a thread's status, "id (name) state ...", or an empty string if the thread has
// ended.
std::string_view statusOf(pid_t thread, Line& line) {
    std::snprintf(line.data(), line.size(), "/proc/self/task/%d/stat", thread);
    const int file = ::open(line.data(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    const ssize_t length = ::read(file, line.data(), line.size());
    ::close(file);
    return {line.data(), std::size_t(std::max<ssize_t>(length, 0))};
}

// True if another thread of this process is running, or is waiting for a CPU or for the disk. This is read
// from the operating system, so loaders and decoders don't have to report their work.
//
// The threads of the broker connection are ignored: they poll every millisecond, so on a machine under load
// they always seem to be running. `awaitBroker` waits for them instead.
//
// If `orLoadsAPage` is true, the thread of a web page counts even while it sleeps, because it only exists
// until the page has loaded.
bool anotherThreadRuns(bool orLoadsAPage) {
    // Called before every frame, so keep the directory open and don't allocate memory.
    static DIR* const threads = ::opendir("/proc/self/task");
    if (!threads) return false;
    ::rewinddir(threads);
    while (const dirent* const entry = ::readdir(threads)) {
        const pid_t thread = std::atoi(entry->d_name);
        if (thread == 0 || thread == ::gettid()) continue;
        Line line;
        const std::string_view status = statusOf(thread, line);
        const std::size_t nameEnd = status.rfind(") ");
        if (nameEnd == std::string::npos || status.find("(mqtt ") != std::string::npos) continue;
        if (orLoadsAPage && status.find("(web page)") != std::string::npos) return true;
        if (const char state = status[nameEnd + 2]; state == 'R' || state == 'D') return true;
    }
    return false;
}

// Waits until the job thread is idle. Returns false if it is still busy at `end`. Waiting for a reply from
// the server counts as busy.
bool waitForJobThread(RealClock::time_point end) {
    using namespace tamselBase::Threading;
    return static_cast<generic::Artillery_Std*>(Artillery::init())
        ->waitUntilIdle(std::chrono::ceil<std::chrono::milliseconds>(end - RealClock::now()));
}

// Polls `condition` until it is true. Returns false if it is still false at `end`. The pauses between the
// checks grow, to save CPU time.
bool await(RealClock::time_point end, const auto& condition) {
    for (auto pause = kFirstPause; !condition(); pause = std::min(2 * pause, kMaxPause)) {
        if (RealClock::now() >= end) return false;
        std::this_thread::sleep_for(pause);
    }
    return true;
}

}  // namespace

DrivenTime::DrivenTime() {
    engine::setClock(&clock_);
    setWallClock(QVTimeHelper::getMilliTimeAsDouble() / 1000);
    auto rendered = phone::audio::openRenderedOutput();
    sound_ = rendered.get();
    phone::audio::useOutput(sound_ ? std::move(rendered) : phone::audio::openSilentOutput());
}

DrivenTime::~DrivenTime() {
    engine::setClock(nullptr);
}

// Waits until the battle's synchronisation no longer expects messages from the broker. The thread states
// don't show this, because the broker threads sleep between polls. After a timeout, each call waits only for
// the length of a frame, so that the game runs in real time until the connection has recovered.
void DrivenTime::awaitBroker(std::chrono::milliseconds frame) {
    const BattleSyncData* const sync = BattleSyncData::spInstance;
    const auto end = RealClock::now() + (brokerWasIdle_ ? kWaitForBroker : frame);
    brokerWasIdle_ = await(end, [&] { return !sync || !sync->isWaitingForBroker(); });
}

bool DrivenTime::awaitThreads(std::chrono::milliseconds frame) {
    awaitBroker(frame);
    const bool forServer = waiting_ != Waiting::notForTheServer;
    const auto forNewWork = waiting_ == Waiting::briefly ? kWaitForNewWork : kWaitToTheEnd;
    const auto end = RealClock::now() + (threadsWereIdle_ ? forNewWork : frame);
    const auto allAreIdle = [&] {
        return (!forServer || waitForJobThread(end)) && !anotherThreadRuns(forServer);
    };
    return threadsWereIdle_ = await(end, allAreIdle);
}

void DrivenTime::moveClocks(double seconds) {
    clock_.now += seconds;
    setWallClock(wallClock_ + seconds);
}

void DrivenTime::renderSound(double seconds) {
    if (!sound_) return;
    renderedTime_ += std::chrono::duration<double>(seconds);
    const auto due = std::chrono::round<std::chrono::milliseconds>(renderedTime_) - sound_->now();
    if (due <= 0ms) return;
    for (const float sample : sound_->render(due)) peakLevel_ = std::max(peakLevel_, std::abs(sample));
}

void DrivenTime::setWallClock(double seconds) {
    wallClock_ = seconds;
    QVTimeHelper::freezeClocks(seconds * 1000, clock_.now * 1000);
}

float DrivenTime::readPeakLevel() {
    return std::exchange(peakLevel_, 0);
}

}  // namespace game
