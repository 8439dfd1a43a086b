// One port that speaks HTTPS. Each connection carries one request, answered on a thread of the listener's.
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

    // Takes connections when it returns. `identity`: a PEM file with certificate and
    // key. Throws std::runtime_error with a sentence for the player.
    Listener(const std::string& address, int port, const std::filesystem::path& identity, Answer answer);
    // Waits for the answers under way.
    ~Listener();

private:
    class Port;
    std::unique_ptr<Port> port_;
};

}  // namespace server
