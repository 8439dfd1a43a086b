#include "framework/core/threading/thread.h"

#include <mutex>

#include "framework/core/platform/android_platform.h"
#include "framework/core/platform/thread_primitives.h"
#include "framework/core/threading/mutex.h"

namespace tamselBase::Threading {

struct Thread::State {
    Mutex mutex;  // guards all below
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

// What the new thread takes along. The state stays with it when the object goes first.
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

Thread::Thread() : m_state(std::make_shared<State>()) {}
Thread::~Thread() {
    detach();
}

bool Thread::start() {
    std::lock_guard guard(m_state->mutex);
    if (m_state->status != QV_THREAD_STOPPED) return false;
    QV_thread_detach(&m_state->thread);  // an earlier run that nobody joined

    auto start = std::make_unique<Start>(Start{this, m_state});
    m_state->thread.entry = Start::run;
    m_state->thread.argument = start.get();
    // Set here and not by the thread, which might otherwise wipe out a stop request that comes at once.
    m_state->status = QV_THREAD_RUNNING;
    if (!QV_thread_create(&m_state->thread, false)) {
        m_state->status = QV_THREAD_STOPPED;
        return false;
    }
    start.release();
    m_state->detached = false;
    return true;
}

void Thread::join() {
    qv_thread_t joining;
    {
        std::lock_guard guard(m_state->mutex);
        if (m_state->status == QV_THREAD_RUNNING) m_state->status = QV_THREAD_STOPPING;
        if (m_state->thread.released) return;
        joining = m_state->thread;
        m_state->thread.released = true;
    }
    QV_thread_join(&joining);
}

void Thread::detach() {
    std::lock_guard guard(m_state->mutex);
    m_state->detached = true;
    QV_thread_detach(&m_state->thread);
}

bool Thread::isRunning() const {
    return m_state->is(QV_THREAD_RUNNING);
}
bool Thread::isStopping() const {
    return m_state->is(QV_THREAD_STOPPING);
}
bool Thread::isStopped() const {
    return m_state->is(QV_THREAD_STOPPED);
}
bool Thread::isDetached() const {
    std::lock_guard guard(m_state->mutex);
    return m_state->detached;
}
void Thread::setStatus(tagQV_THREAD_STATUS_T status) {
    m_state->setStatus(status);
}

}  // namespace tamselBase::Threading
