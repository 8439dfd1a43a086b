// The implementation of the job thread. The game uses the singleton returned by Artillery::init(). Tests
// create their own instances.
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
    // Stops the worker thread after the current job. Queued jobs are neither run nor deleted.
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
    // Waits until no job is running and none can start. Returns false on timeout. For test drivers that
    // freeze the game's clock.
    bool waitUntilIdle(std::chrono::milliseconds timeout);

private:
    static void* main_thread_func(qv_thread_t* thread, void* self);
    // Waits for the next job. Returns null if the worker thread has to stop.
    ArtilleryDelegate* waitForJob();
    bool canStartJob() const;
    void _cancelAll();

    qv_thread_t worker_;

    std::mutex mutex_;  // guards the fields below; not held while a job runs
    std::condition_variable wake_, idle_;
    std::deque<ArtilleryDelegate*> queue_;
    bool started_ = false;
    bool working_ = false;
    bool paused_ = false;
    bool allowOneJob_ = false;  // one more job may run despite the pause
    bool shutdown_ = false;
};

}  // namespace tamselBase::Threading::generic
