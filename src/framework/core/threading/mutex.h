// The framework's mutex and the lock object that owns one. Both work with std::lock_guard and
// std::unique_lock; the condition functions of thread_primitives.h take native().
#pragma once

#include <pthread.h>

#include <memory>

namespace tamselBase::Threading {

class Mutex {
public:
    Mutex() { pthread_mutex_init(&m_mutex, nullptr); }
    virtual ~Mutex() { pthread_mutex_destroy(&m_mutex); }
    Mutex(const Mutex&) = delete;
    Mutex& operator=(const Mutex&) = delete;

    void lock() { pthread_mutex_lock(&m_mutex); }
    bool try_lock() { return pthread_mutex_trylock(&m_mutex) == 0; }
    void unlock() { pthread_mutex_unlock(&m_mutex); }
    pthread_mutex_t* native() { return &m_mutex; }

private:
    pthread_mutex_t m_mutex;
};

class Lock {
public:
    Lock() : m_mutex(std::make_unique<Mutex>()) {}
    virtual ~Lock() = default;

    void lock() { m_mutex->lock(); }
    bool try_lock() { return m_mutex->try_lock(); }
    void unlock() { m_mutex->unlock(); }
    Mutex& mutex() { return *m_mutex; }

private:
    std::unique_ptr<Mutex> m_mutex;
};

}  // namespace tamselBase::Threading
