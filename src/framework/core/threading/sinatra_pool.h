// Objects that are used again instead of being made anew: file streams and the archives' member streams.
// Pools live as long as the process, and so do the objects that come back to them.
#pragma once

#include <mutex>

#include "framework/core/threading/mutex.h"
#include "framework/core/util/lists.h"

namespace tamselBase::sinatra {

// T is a pointer type.
template <class T>
class sinatra_pool {
public:
    virtual ~sinatra_pool() = default;

    // The object that has been free longest, else a new one of make(). It is busy until it is given back.
    template <class F>
    T take(F&& make) {
        std::lock_guard guard(m_lock);
        const auto freed = m_free.take();
        T object = freed ? *freed : make();
        m_busy.addTail(object);
        return object;
    }

    // The object when it was busy, else null. Only a recycled object stays in the pool; any other one
    // belongs to the caller from here on. The caller holds lock().
    T collect(T object, bool recycle) {
        if (!m_busy.remove(object)) return nullptr;
        if (recycle) m_free.push(object);
        return object;
    }

    Threading::Lock& lock() { return m_lock; }
    std::size_t busyCount() const { return m_busy.getCount(); }
    std::size_t freeCount() const { return m_free.getCount(); }

private:
    Threading::Lock m_lock;  // guards both lists
    util::primitive_gueue<T> m_free;
    util::rectilinear_ref<T> m_busy;
};

}  // namespace tamselBase::sinatra
