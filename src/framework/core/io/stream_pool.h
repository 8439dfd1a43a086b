// Streams that are used again: files, and the member streams of the archives, each class with a pool of its
// own that lives as long as the process.
#pragma once

#include <mutex>
#include <utility>

#include "framework/core/io/stream.h"
#include "framework/core/threading/sinatra_pool.h"

namespace tamselBase::IO {

using StreamPool = sinatra::sinatra_pool<Stream*>;

// Closes a busy stream of the pool and clears the pointer. The stream is then free for reuse, or deleted
// when recycle is false. A stream that isn't busy is left alone, so closing twice does no harm.
inline void closePooled(StreamPool& pool, Stream** stream, bool recycle) {
    if (!stream || !*stream) return;
    Stream* const closing = std::exchange(*stream, nullptr);
    if (!pool.isBusy(closing)) return;
    closing->close();  // not under the lock: it may end another stream of the pool
    {
        std::lock_guard guard(pool.lock());
        pool.collect(closing, recycle);
    }
    if (!recycle) delete closing;
}

}  // namespace tamselBase::IO
