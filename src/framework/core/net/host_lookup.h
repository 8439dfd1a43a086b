// Finds the addresses of a host on a thread of its own: a name server that does not answer holds up nobody.
// The MQTT service asks it before each connect.
#pragma once

#include <deque>
#include <future>
#include <optional>
#include <string>

namespace tamselBase::Net {

class HostLookup {
public:
    // Whoever starts again, or goes away, drops the answer that is still to come.
    void start(const std::string& host);
    void cancel() { answer_ = {}; }
    bool isRunning() const { return answer_.valid(); }
    // Nothing while it runs; then, once, the addresses as numbers in the order in which they should be
    // tried, none for an unknown host.
    std::optional<std::deque<std::string>> take();

private:
    std::future<std::deque<std::string>> answer_;
};

}  // namespace tamselBase::Net
