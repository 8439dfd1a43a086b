#include "framework/core/net/host_lookup.h"

#include <netdb.h>
#include <sys/socket.h>

#include <chrono>
#include <memory>

#include "framework/core/platform/result.h"
#include "framework/core/threading/artillery.h"

namespace tamselBase::Net {

namespace {

std::deque<std::string> addressesOf(const std::string& host) {
    addrinfo wanted{};
    wanted.ai_family = AF_UNSPEC;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return {};
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> list(found, freeaddrinfo);

    std::deque<std::string> addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(entry->ai_addr, entry->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) ==
            0)
            addresses.emplace_back(text);
    }
    return addresses;
}

using Task = std::packaged_task<std::deque<std::string>()>;

void run(void* task) {
    const std::unique_ptr<Task> owned(static_cast<Task*>(task));
    (*owned)();
}

}  // namespace

void HostLookup::start(const std::string& host) {
    auto task = std::make_unique<Task>([host] { return addressesOf(host); });
    answer_ = task->get_future();
    Task* const released = task.release();
    // If no thread can be created, run the lookup on the current one.
    if (failed(Threading::Artillery::init()->runImmediate_f(released, run))) run(released);
}

std::optional<std::deque<std::string>> HostLookup::take() {
    using namespace std::chrono_literals;
    if (!answer_.valid() || answer_.wait_for(0s) != std::future_status::ready) return std::nullopt;
    return answer_.get();
}

}  // namespace tamselBase::Net
