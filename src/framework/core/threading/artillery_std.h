// The job thread itself. The game has one, behind Artillery::init(); tests make their own.
#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>

#include "framework/core/platform/thread_primitives.h"
#include "framework/core/threading/artillery.h"

namespace tamselBase::Threading::generic {

class Artillery_Std : public Artillery {
public:
    Artillery_Std() = default;
    // Ends the worker after the job it runs. Jobs that still wait stay their owners'.
    ~Artillery_Std() override;
    Artillery_Std(const Artillery_Std&) = delete;
    Artillery_Std& operator=(const Artillery_Std&) = delete;

    void initInternal() override;
    int schedule(ArtilleryDelegate* job, tagMETHOD method) override;
    int cancelJob(ArtilleryDelegate* job) override;
    int handleInterrupt(std::uint32_t flags) override;
    int stat() override { return 4; }
    int runImmediate_f(void* arg, void (*fn)(void*)) override;
    void shutdownInternal() override;

    std::size_t getCount();
    // Until no job runs and none may start, at most that long. Play-throughs hold the game's clock with it.
    bool waitUntilIdle(std::chrono::milliseconds timeout);

private:
    static void* main_thread_func(qv_thread_t* thread, void* self);
    // The next job, waiting for it; null when the worker is to end.
    ArtilleryDelegate* waitForJob();
    bool canStartJob() const;
    void _cancelAll();

    qv_thread_t worker_;

    std::mutex mutex_;  // guards all below; no callback of a job runs under it
    std::condition_variable wake_, idle_;
    std::deque<ArtilleryDelegate*> queue_;
    bool started_ = false;
    bool working_ = false;
    bool paused_ = false;
    bool allowOneJob_ = false;  // one job may run in spite of the pause
    bool shutdown_ = false;
};

}  // namespace tamselBase::Threading::generic
