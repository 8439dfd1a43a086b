// A queue of tasks for the GL thread. Before each frame, a pass runs all tasks that are due. Tasks can be
// posted from any thread. The phone's services use this queue for everything that they report to the game.
#pragma once

#include <chrono>
#include <functional>
#include <mutex>
#include <vector>

#include "phone/java/java_vm.h"

namespace phone::device {

class MainQueue {
public:
    using Clock = std::function<std::chrono::milliseconds()>;

    MainQueue(java::Machine& machine, Clock clock) : machine_(machine), clock_(std::move(clock)) {}

    // Queues a task for the next pass. Tasks run in the order in which they were posted. May be called from
    // any thread, even by a task that is running.
    void post(std::function<void()> task);
    // Queues a task for the first pass after the delay. Call this on the GL thread.
    void postAfter(std::chrono::milliseconds delay, std::function<void()> task);

    // Runs all tasks that are due, except those posted during this pass. Call this on the GL thread.
    void runPass();
    bool anyDue() const;

private:
    struct Task {
        std::chrono::milliseconds due;
        std::function<void()> run;
    };

    java::Machine& machine_;
    const Clock clock_;
    mutable std::mutex mutex_;
    std::vector<Task> tasks_;  // guarded by mutex_
};

}  // namespace phone::device
