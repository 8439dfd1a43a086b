#include "framework/core/platform/thread_primitives.h"

#include <fcntl.h>

#include <atomic>
#include <cerrno>
#include <cstring>
#include <ctime>

int QV_concurrent_cond_create(pthread_cond_t* condition) {
    return condition && pthread_cond_init(condition, nullptr) == 0;
}

int QV_concurrent_cond_wait(pthread_cond_t* condition, pthread_mutex_t* mutex) {
    pthread_cond_wait(condition, mutex);
    return 1;
}

int QV_concurrent_cond_timedwait(pthread_cond_t* condition, pthread_mutex_t* mutex,
                                 std::int64_t microseconds) {
    if (!condition) return 2;
    constexpr std::int64_t kSecond = 1'000'000'000;
    timespec deadline;
    clock_gettime(CLOCK_MONOTONIC, &deadline);  // not affected by changes to the system time
    const std::int64_t nanoseconds = deadline.tv_nsec + microseconds % 1'000'000 * 1000;
    deadline.tv_sec += microseconds / 1'000'000 + nanoseconds / kSecond;
    deadline.tv_nsec = nanoseconds % kSecond;
    const int result = pthread_cond_clockwait(condition, mutex, CLOCK_MONOTONIC, &deadline);
    return result == 0 ? 0 : result == ETIMEDOUT ? 1 : 2;
}

int QV_concurrent_cond_signal(pthread_cond_t* condition) {
    return condition && pthread_cond_signal(condition) == 0;
}

int QV_concurrent_cond_destroy(pthread_cond_t* condition) {
    return condition && pthread_cond_destroy(condition) == 0;
}

static int openSemaphore(qv_proc_mutex_t* mutex, const char* name, int flags) {
    if (!mutex || !name) return 0;
    mutex->name.assign(name, strnlen(name, 249));
    sem_t* const semaphore = sem_open(mutex->name.c_str(), flags, 0644, 1);
    mutex->semaphore = semaphore == SEM_FAILED ? nullptr : semaphore;
    return mutex->semaphore != nullptr;
}

int QV_concurrent_proc_mutex_create(qv_proc_mutex_t* mutex, const char* name) {
    return openSemaphore(mutex, name, O_CREAT | O_EXCL);
}
int QV_concurrent_proc_mutex_open(qv_proc_mutex_t* mutex, const char* name) {
    return openSemaphore(mutex, name, 0);
}

int QV_concurrent_proc_mutex_lock(qv_proc_mutex_t* mutex) {
    if (!mutex || !mutex->semaphore) return 0;
    int result;
    do result = sem_wait(mutex->semaphore);
    while (result != 0 && errno == EINTR);
    return result == 0;
}
int QV_concurrent_proc_mutex_trylock(qv_proc_mutex_t* mutex) {
    return mutex && mutex->semaphore && sem_trywait(mutex->semaphore) == 0;
}
int QV_concurrent_proc_mutex_unlock(qv_proc_mutex_t* mutex) {
    return mutex && mutex->semaphore && sem_post(mutex->semaphore) == 0;
}

int QV_concurrent_proc_mutex_destroy(qv_proc_mutex_t* mutex) {
    if (!mutex || !mutex->semaphore) return 0;
    sem_t* const closing = mutex->semaphore;
    mutex->semaphore = nullptr;
    return sem_close(closing) == 0;
}

int QV_concurrent_proc_mutex_unlink(qv_proc_mutex_t* mutex) {
    QV_concurrent_proc_mutex_destroy(mutex);
    if (mutex) sem_unlink(mutex->name.c_str());
    return 1;
}

std::int32_t QV_concurrent_atomic_add_int32(std::int32_t* value) {
    return ++std::atomic_ref(*value);
}
std::int32_t QV_concurrent_atomic_sub_int32(std::int32_t* value) {
    return --std::atomic_ref(*value);
}
void* QV_concurrent_atomic_exchange_pointer(void** target, void* value) {
    return std::atomic_ref(*target).exchange(value);
}

void* qv_internal_dummy_worker(void* thread) {
    auto* const record = static_cast<qv_thread_t*>(thread);
    return record->entry(record, record->argument);
}

int QV_thread_create(qv_thread_t* thread, bool detached) {
    pthread_attr_t attributes;
    if (pthread_attr_init(&attributes) != 0) return 0;
    pthread_attr_setscope(&attributes, PTHREAD_SCOPE_SYSTEM);
    pthread_attr_setstacksize(&attributes, QV_THREAD_STACK_SIZE);
    pthread_attr_setdetachstate(&attributes, detached ? PTHREAD_CREATE_DETACHED : PTHREAD_CREATE_JOINABLE);
    // A detached thread may free `thread` before pthread_create returns. Set `released` before the call, and
    // use a local variable for the handle.
    pthread_t handle;
    thread->released = detached;
    const bool created = pthread_create(&handle, &attributes, qv_internal_dummy_worker, thread) == 0;
    if (!created) {
        thread->released = true;
    } else if (!detached) {
        thread->handle = handle;
    }
    pthread_attr_destroy(&attributes);
    return created;
}

int QV_thread_join(qv_thread_t* thread) {
    if (thread->released) return 0;
    thread->released = true;
    return pthread_join(thread->handle, nullptr) == 0;
}

int QV_thread_detach(qv_thread_t* thread) {
    if (thread->released) return 0;
    thread->released = true;
    return pthread_detach(thread->handle) == 0;
}
