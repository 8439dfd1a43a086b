// A pool of reusable objects, such as file streams. Pools and the objects in them are never destroyed.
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

    // Returns the object that has been free the longest, or a new one from `make` if none is free. The object
    // is busy until it is passed to `collect`.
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

    // Takes back a busy object. Returns null if the object isn't busy. If `recycle` is true, the object
    // becomes free again; otherwise the caller owns it. The caller must hold lock().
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
