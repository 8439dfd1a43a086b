#include "framework/core/net/hk_url.h"

#include <strings.h>

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string_view>

#include "framework/core/platform/result.h"

namespace tamselBase::Net {

namespace {

struct DefaultPort {
    const char* scheme;
    int port;
};

constexpr DefaultPort kDefaultPorts[] = {{"ftp", 20}, {"smtp", 25},   {"gopher", 70}, {"http", 80},
                                         {"ws", 80},  {"https", 443}, {"wss", 443},   {"mqtt", 1883}};

int defaultPort(const std::string& scheme) {
    for (const auto& [name, port] : kDefaultPorts) {
        // A scheme also matches a longer name that starts with it. The first match in the table wins.
        if (strncasecmp(scheme.c_str(), name, scheme.size()) == 0) return port;
    }
    return -1;
}

}  // namespace

int HKURL::parse(const char* text) {
    *this = HKURL();
    const std::string_view url = text ? text : "";
    const auto mark = url.find("://");
    if (mark == std::string_view::npos) return kResultFailed;

    scheme_ = url.substr(0, mark);
    std::string_view host = url.substr(mark + 3);
    const auto slash = host.find('/');
    path_ = slash == std::string_view::npos ? "/" : host.substr(slash);
    host = host.substr(0, slash);

    if (const auto colon = host.find(':'); colon != std::string_view::npos) {
        portText_ = host.substr(colon + 1);
        hasPortText_ = true;
        host = host.substr(0, colon);
        constexpr long kLimit = std::numeric_limits<int>::max();
        port_ = static_cast<int>(std::clamp(std::strtol(portText_.c_str(), nullptr, 10), -kLimit, kLimit));
    }
    host_ = host;
    if (port_ == -1) port_ = defaultPort(scheme_);
    valid_ = true;
    return kResultOk;
}

}  // namespace tamselBase::Net
