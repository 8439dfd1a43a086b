// A copy of an archive pool event, used to pass the event from the pool's thread to the GL thread. The
// original is valid only until the pool's listener returns.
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
    // Never null. Returns an empty result with code 0 if the event had none.
    const Result* getResult() const { return &result_; }

private:
    Event event_{};
    Result result_;
};
