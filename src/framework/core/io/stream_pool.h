// Pools of reusable streams. Each pooled stream class has its own pool, which is never destroyed.
#pragma once

#include <mutex>
#include <utility>

#include "framework/core/io/stream.h"
#include "framework/core/threading/sinatra_pool.h"

namespace tamselBase::IO {

using StreamPool = sinatra::sinatra_pool<Stream*>;

// Closes a stream from the pool and sets the pointer to null. The stream is returned to the pool, or deleted
// if `recycle` is false. Closing a stream twice is harmless.
inline void closePooled(StreamPool& pool, Stream** stream, bool recycle) {
    if (!stream || !*stream) return;
    Stream* const closing = std::exchange(*stream, nullptr);
    if (!pool.isBusy(closing)) return;
    closing->close();  // don't hold the lock: this may close another stream of the pool
    {
        std::lock_guard guard(pool.lock());
        pool.collect(closing, recycle);
    }
    if (!recycle) delete closing;
}

}  // namespace tamselBase::IO
