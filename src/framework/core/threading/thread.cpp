#include "framework/core/threading/thread.h"

#include <mutex>

#include "framework/core/platform/android_platform.h"
#include "framework/core/platform/thread_primitives.h"
#include "framework/core/threading/mutex.h"

namespace tamselBase::Threading {

struct Thread::State {
    Mutex mutex;  // guards the fields below
    tagQV_THREAD_STATUS_T status = QV_THREAD_STOPPED;
    bool detached = false;
    qv_thread_t thread;

    void setStatus(tagQV_THREAD_STATUS_T value) {
        std::lock_guard guard(mutex);
        status = value;
    }
    bool is(tagQV_THREAD_STATUS_T value) {
        std::lock_guard guard(mutex);
        return status == value;
    }
};

// The argument of a new thread. The state is shared, because the Thread object may be destroyed before the
// thread ends.
struct Thread::Start {
    Thread* thread;
    std::shared_ptr<State> state;

    static void* run(qv_thread_t*, void* argument) {
        const std::unique_ptr<Start> start(static_cast<Start*>(argument));
        {
            const JavaThread attached;
            start->thread->run();
        }
        start->state->setStatus(QV_THREAD_STOPPED);
        return nullptr;
    }
};

Thread::Thread() : state_(std::make_shared<State>()) {}
Thread::~Thread() {
    detach();
}

bool Thread::start() {
    std::lock_guard guard(state_->mutex);
    if (state_->status != QV_THREAD_STOPPED) return false;
    QV_thread_detach(&state_->thread);  // in case the previous thread was never joined

    auto start = std::make_unique<Start>(Start{this, state_});
    state_->thread.entry = Start::run;
    state_->thread.argument = start.get();
    // Set the status before starting the thread. If the thread set it, it could overwrite a stop request that
    // arrives right after the start.
    state_->status = QV_THREAD_RUNNING;
    if (!QV_thread_create(&state_->thread, false)) {
        state_->status = QV_THREAD_STOPPED;
        return false;
    }
    start.release();
    state_->detached = false;
    return true;
}

void Thread::join() {
    qv_thread_t joining;
    {
        std::lock_guard guard(state_->mutex);
        if (state_->status == QV_THREAD_RUNNING) state_->status = QV_THREAD_STOPPING;
        if (state_->thread.released) return;
        joining = state_->thread;
        state_->thread.released = true;
    }
    QV_thread_join(&joining);
}

void Thread::detach() {
    std::lock_guard guard(state_->mutex);
    state_->detached = true;
    QV_thread_detach(&state_->thread);
}

bool Thread::isRunning() const {
    return state_->is(QV_THREAD_RUNNING);
}
bool Thread::isStopping() const {
    return state_->is(QV_THREAD_STOPPING);
}
bool Thread::isStopped() const {
    return state_->is(QV_THREAD_STOPPED);
}
bool Thread::isDetached() const {
    std::lock_guard guard(state_->mutex);
    return state_->detached;
}
void Thread::setStatus(tagQV_THREAD_STATUS_T status) {
    state_->setStatus(status);
}

}  // namespace tamselBase::Threading
