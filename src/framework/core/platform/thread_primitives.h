// Condition variables, named semaphores, counters and the start of a thread, straight over the operating
// system. Results: 1 done, 0 failed.
#pragma once

#include <pthread.h>
#include <semaphore.h>

#include <cstddef>
#include <cstdint>
#include <string>

int QV_concurrent_cond_create(pthread_cond_t* condition);
int QV_concurrent_cond_wait(pthread_cond_t* condition, pthread_mutex_t* mutex);
// 0 signalled, 1 time over, 2 any other error.
int QV_concurrent_cond_timedwait(pthread_cond_t* condition, pthread_mutex_t* mutex,
                                 std::int64_t microseconds);
int QV_concurrent_cond_signal(pthread_cond_t* condition);
int QV_concurrent_cond_destroy(pthread_cond_t* condition);

// A named semaphore that works across processes.
struct qv_proc_mutex_t {
    sem_t* semaphore = nullptr;
    std::string name;  // at most 249 characters
};
int QV_concurrent_proc_mutex_create(qv_proc_mutex_t* mutex, const char* name);
int QV_concurrent_proc_mutex_open(qv_proc_mutex_t* mutex, const char* name);
int QV_concurrent_proc_mutex_lock(qv_proc_mutex_t* mutex);
int QV_concurrent_proc_mutex_trylock(qv_proc_mutex_t* mutex);
int QV_concurrent_proc_mutex_unlock(qv_proc_mutex_t* mutex);
int QV_concurrent_proc_mutex_destroy(qv_proc_mutex_t* mutex);
int QV_concurrent_proc_mutex_unlink(qv_proc_mutex_t* mutex);

// Both give the new value.
std::int32_t QV_concurrent_atomic_add_int32(std::int32_t* value);
std::int32_t QV_concurrent_atomic_sub_int32(std::int32_t* value);
// Gives the old value.
void* QV_concurrent_atomic_exchange_pointer(void** target, void* value);

// One framework thread. Must outlive the thread's entry function.
struct qv_thread_t {
    pthread_t handle{};
    bool released = true;  // never started, detached or joined
    void* argument = nullptr;
    void* (*entry)(qv_thread_t* thread, void* argument) = nullptr;
};

constexpr std::size_t QV_THREAD_STACK_SIZE = 0x100000;

// The start routine of every framework thread: runs the entry with the record and its argument.
extern "C" void* qv_internal_dummy_worker(void* thread);

// Starts the record's entry on a thread of QV_THREAD_STACK_SIZE. A detached thread may free its record.
int QV_thread_create(qv_thread_t* thread, bool detached);
int QV_thread_join(qv_thread_t* thread);
int QV_thread_detach(qv_thread_t* thread);
