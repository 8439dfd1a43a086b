// One event of the archive pool, kept beyond the listener's call: made on the pool's thread, posted, and read
// on the GL thread.
#pragma once

#include "framework/core/archive/global_nty_pool.h"

class GNPAsyncEventQuib {
public:
    using Event = tamselBase::util::GNP::GNP_ASYNC_OPERATION_EVENT;
    using Result = tamselBase::util::GNP::GNPAsyncResult;

    void setWithEvent(Event event, const Result* result) {
        event_ = event;
        if (result) result_ = *result;
    }
    Event getEvent() const { return event_; }
    // Code 0 and no name for an event that came without one.
    const Result* getResult() const { return &result_; }

private:
    Event event_{};
    Result result_;
};
