// Base class for long-running worker threads. Subclasses implement `run`, which must check `isStopping`
// regularly.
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
    // Detaches the thread if it is still running. Everything that `run` uses must exist until `run` has
    // returned.
    virtual ~Thread();
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    virtual void run() = 0;

    // Returns false if the thread is already running or can't be created.
    bool start();
    // Asks `run` to stop and waits until it has returned. Doesn't wait if the thread is detached.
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
