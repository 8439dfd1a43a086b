// Stands between the line and the service when a test has started the server: remembers every request with
// its opened body, in memory only, and lets the test's faults act. May be called from any thread.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

#include "server/frame/faults.h"
#include "server/frame/service.h"

namespace server {

class Probe {
public:
    explicit Probe(Service& service) : service_(service) {}

    Response answer(const Request& request);

    void inject(Fault fault);
    void clearFaults();
    void releaseStalled();
    // Nothing stalls from now on.
    void close();

    // Since the last call: a record for each request that came, and its "status" when it was answered. Both
    // carry its "number", counted from 0.
    Json drainEvents();

private:
    Response answerWith(const Fault& fault, const Request& request, const Service::ResolvedRequest& resolved);

    Service& service_;

    std::mutex lock_;  // guards all that follows
    std::condition_variable released_;
    Faults faults_;
    std::int64_t releases_ = 0;
    bool closed_ = false;
    std::int64_t requestCount_ = 0;
    Json::Array events_;
};

}  // namespace server
