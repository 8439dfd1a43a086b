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
        std::lock_guard guard(lock_);
        const auto freed = free_.take();
        T object = freed ? *freed : make();
        busy_.addTail(object);
        return object;
    }

    bool isBusy(T object) {
        std::lock_guard guard(lock_);
        return busy_.contains(object);
    }

    // The object when it was busy, else null. Only a recycled object stays in the pool; any other one
    // belongs to the caller from here on. The caller holds lock().
    T collect(T object, bool recycle) {
        if (!busy_.remove(object)) return nullptr;
        if (recycle) free_.push(object);
        return object;
    }

    Threading::Lock& lock() { return lock_; }

private:
    Threading::Lock lock_;  // guards both lists
    util::primitive_gueue<T> free_;
    util::rectilinear_ref<T> busy_;
};

}  // namespace tamselBase::sinatra
