// Pauses, resumes and empties the queue of the job thread, at once (any thread) or after some seconds of the
// engine's time (GL thread). A transfer that runs is never touched.
#pragma once

#include "engine/scene/scheduler.h"

class HttpExecution : public engine::Object {
public:
    static void threadPauseImmediate();
    // One more job may start.
    static void threadPauseRunAfter();
    static void threadContinue();
    static void threadCancelAll();

    // Asking again replaces the wait of the same kind.
    static void threadPauseImmediateDelay(float seconds);
    static void threadPauseRunAfterDelay(float seconds);
    static void threadContinueDelay(float seconds);
    static void threadCancelAllDelay(float seconds);
    // The like for any function.
    template <void (*operation)()>
    static void callLater(float seconds) {
        engine::Scheduler::shared().schedule({getInstance(), &HttpExecution::run<operation>}, 0, 0, seconds,
                                             false);
    }

    // The target of those timers.
    static HttpExecution* getInstance();

private:
    template <void (*operation)()>
    void run(float) {
        operation();
    }
};
