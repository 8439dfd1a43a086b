// Base of long-lived workers: derive, write run(), call start(). run() looks at isStopping() now and then.
#pragma once

#include <memory>

namespace tamselBase::Threading {

enum tagQV_THREAD_STATUS_T {
    QV_THREAD_RUNNING = 1,
    QV_THREAD_STOPPING = 2,
    QV_THREAD_STOPPED = 3,
};

class Thread {
public:
    Thread();
    // A thread that still runs goes on detached: whatever run() uses must outlive it.
    virtual ~Thread();
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    virtual void run() = 0;

    // False when no thread could be made, or when this one still runs.
    bool start();
    // Asks run() to stop and waits for its end; a detached thread is only asked.
    void join();
    void detach();

    bool isRunning() const;
    bool isStopping() const;
    bool isStopped() const;
    bool isDetached() const;
    void setStatus(tagQV_THREAD_STATUS_T status);

private:
    struct State;
    struct Start;
    std::shared_ptr<State> state_;  // shared with the running thread
};

}  // namespace tamselBase::Threading
