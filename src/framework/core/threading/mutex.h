// The framework's mutex, and a lock that allocates its mutex on the heap. Both work with std::lock_guard.
#pragma once

#include <pthread.h>

#include <memory>

namespace tamselBase::Threading {

class Mutex {
public:
    Mutex() { pthread_mutex_init(&mutex_, nullptr); }
    virtual ~Mutex() { pthread_mutex_destroy(&mutex_); }
    Mutex(const Mutex&) = delete;
    Mutex& operator=(const Mutex&) = delete;

    void lock() { pthread_mutex_lock(&mutex_); }
    void unlock() { pthread_mutex_unlock(&mutex_); }

private:
    pthread_mutex_t mutex_;
};

class Lock {
public:
    Lock() : mutex_(std::make_unique<Mutex>()) {}
    virtual ~Lock() = default;

    void lock() { mutex_->lock(); }
    void unlock() { mutex_->unlock(); }

private:
    std::unique_ptr<Mutex> mutex_;
};

}  // namespace tamselBase::Threading
