// An asynchronous DNS lookup. It runs on a separate thread, so that an unresponsive name server can't block
// the caller.
#pragma once

#include <deque>
#include <future>
#include <optional>
#include <string>

namespace tamselBase::Net {

class HostLookup {
public:
    // Starts a lookup. If another lookup is still running, its result is discarded.
    void start(const std::string& host);
    void cancel() { answer_ = {}; }
    bool isRunning() const { return answer_.valid(); }
    // Returns nullopt while the lookup is running. After that, returns the numeric addresses once, in the
    // order in which to try them. The list is empty if the host is unknown.
    std::optional<std::deque<std::string>> take();

private:
    std::future<std::deque<std::string>> answer_;
};

}  // namespace tamselBase::Net
