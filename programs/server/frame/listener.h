// An HTTPS server on one port. Each connection carries a single request, which is answered on a worker
// thread.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "server/frame/http.h"

namespace server {

class Listener {
public:
    using Answer = std::function<Response(const Request&)>;

    static constexpr std::size_t kMaxBodySize = 256 << 10;  // bytes

    // Opens the port and starts accepting connections. `identity` is a PEM file with the certificate and its
    // key. Throws std::runtime_error with a message for the player.
    Listener(const std::string& address, int port, const std::filesystem::path& identity, Answer answer);
    // Waits until the current requests have been answered.
    ~Listener();

private:
    class Port;
    std::unique_ptr<Port> port_;
};

}  // namespace server
