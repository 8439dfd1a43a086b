// The framework's mutex and the lock object that owns one, for threads and stream pools. Both work with
// std::lock_guard and std::unique_lock; the condition functions of thread_primitives.h take native().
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
    bool try_lock() { return pthread_mutex_trylock(&mutex_) == 0; }
    void unlock() { pthread_mutex_unlock(&mutex_); }
    pthread_mutex_t* native() { return &mutex_; }

private:
    pthread_mutex_t mutex_;
};

class Lock {
public:
    Lock() : mutex_(std::make_unique<Mutex>()) {}
    virtual ~Lock() = default;

    void lock() { mutex_->lock(); }
    bool try_lock() { return mutex_->try_lock(); }
    void unlock() { mutex_->unlock(); }
    Mutex& mutex() { return *mutex_; }

private:
    std::unique_ptr<Mutex> mutex_;
};

}  // namespace tamselBase::Threading
