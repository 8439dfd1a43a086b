#include "framework/core/threading/artillery.h"

#include <memory>

#include "framework/core/platform/android_platform.h"
#include "framework/core/platform/log.h"
#include "framework/core/platform/result.h"
#include "framework/core/threading/artillery_std.h"

namespace tamselBase::Threading {

namespace {
constexpr ModuleLog log{"Artillery", 7};
constexpr std::uint32_t pauseBit = 0x400;
constexpr std::uint32_t resumeBit = 0x800;
constexpr std::uint32_t oneMoreBit = 0x2;
}  // namespace

Artillery* Artillery::m_skpInstance = nullptr;

Artillery* Artillery::init() {
    if (!m_skpInstance) {
        m_skpInstance = new generic::Artillery_Std;
        m_skpInstance->initInternal();
    }
    return m_skpInstance;
}

namespace generic {

Artillery_Std::~Artillery_Std() {
    {
        std::lock_guard guard(m_mutex);
        m_queue.clear();
        m_shutdown = true;
    }
    m_wake.notify_all();
    QV_thread_join(&m_worker);
}

void Artillery_Std::initInternal() {
    std::lock_guard guard(m_mutex);
    if (m_started) return;
    m_started = true;
    m_worker.entry = main_thread_func;
    m_worker.argument = this;
    if (!QV_thread_create(&m_worker, false)) log("thread_create failed!");
}

int Artillery_Std::schedule(ArtilleryDelegate* job, tagMETHOD method) {
    {
        std::lock_guard guard(m_mutex);
        if (method == METHOD_HEAD) {
            m_queue.push_front(job);
        } else {
            m_queue.push_back(job);
        }
    }
    m_wake.notify_one();
    return 0;
}

int Artillery_Std::cancelJob(ArtilleryDelegate* job) {
    if (job) return 0;
    _cancelAll();
    return 1;
}

void Artillery_Std::_cancelAll() {
    std::deque<ArtilleryDelegate*> cancelled;
    {
        std::lock_guard guard(m_mutex);
        cancelled.swap(m_queue);
    }
    for (ArtilleryDelegate* const job : cancelled) {
        if (job->cancelFromArtillery() == 1) delete job;
    }
}

int Artillery_Std::handleInterrupt(std::uint32_t flags) {
    {
        std::lock_guard guard(m_mutex);
        if (flags & pauseBit) {
            if (!m_paused) m_oneMore = flags & oneMoreBit;
            m_paused = true;
        } else if (flags & resumeBit) {
            m_paused = false;
        } else {
            m_oneMore = flags & oneMoreBit;
        }
    }
    m_wake.notify_one();
    return 0;
}

int Artillery_Std::runImmediate_f(void* arg, void (*fn)(void*)) {
    struct Call {
        qv_thread_t thread;
        void* arg;
        void (*fn)(void*);
    };
    auto call = std::make_unique<Call>(Call{{}, arg, fn});
    call->thread.argument = call.get();
    call->thread.entry = [](qv_thread_t*, void* argument) -> void* {
        const std::unique_ptr<Call> own(static_cast<Call*>(argument));
        const JavaThread attached;
        own->fn(own->arg);
        return nullptr;
    };
    if (!QV_thread_create(&call->thread, true)) {
        log("runImmediate_f thread_create failed!");
        return resultFailed;
    }
    call.release();  // the thread's own from its start on
    return resultOk;
}

void Artillery_Std::shutdownInternal() {
    {
        std::lock_guard guard(m_mutex);
        m_shutdown = true;
    }
    m_wake.notify_all();
    QV_thread_join(&m_worker);
}

std::size_t Artillery_Std::getCount() {
    std::lock_guard guard(m_mutex);
    return m_queue.size();
}

bool Artillery_Std::mayTakeJob() const {
    return !m_queue.empty() && (!m_paused || m_oneMore || m_shutdown);
}

ArtilleryDelegate* Artillery_Std::waitForJob() {
    std::unique_lock guard(m_mutex);
    m_wake.wait(guard, [this] { return mayTakeJob() || m_shutdown; });
    if (m_queue.empty()) return nullptr;
    m_oneMore = false;
    ArtilleryDelegate* const job = m_queue.front();
    m_queue.pop_front();
    return job;
}

void* Artillery_Std::main_thread_func(qv_thread_t*, void* self) {
    const JavaThread attached;
    while (ArtilleryDelegate* const job = static_cast<Artillery_Std*>(self)->waitForJob()) {
        job->awakeFromArtillery();
        if (job->doneFromArtillery() == 1) delete job;
    }
    return nullptr;
}

}  // namespace generic

}  // namespace tamselBase::Threading
