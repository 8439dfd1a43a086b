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

constexpr DefaultPort defaultPorts[] = {{"ftp", 20}, {"smtp", 25},   {"gopher", 70}, {"http", 80},
                                        {"ws", 80},  {"https", 443}, {"wss", 443},   {"mqtt", 1883}};

int defaultPort(const std::string& scheme) {
    for (const auto& [name, port] : defaultPorts) {
        // The beginning of a name is enough; the order of the table decides.
        if (strncasecmp(scheme.c_str(), name, scheme.size()) == 0) return port;
    }
    return -1;
}

}  // namespace

int HKURL::parse(const char* text) {
    *this = HKURL();
    const std::string_view url = text ? text : "";
    const auto mark = url.find("://");
    if (mark == std::string_view::npos) return resultFailed;

    m_scheme = url.substr(0, mark);
    std::string_view host = url.substr(mark + 3);
    const auto slash = host.find('/');
    m_path = slash == std::string_view::npos ? "/" : host.substr(slash);
    host = host.substr(0, slash);

    if (const auto colon = host.find(':'); colon != std::string_view::npos) {
        m_portText = host.substr(colon + 1);
        m_hasPortText = true;
        host = host.substr(0, colon);
        constexpr long limit = std::numeric_limits<int>::max();
        m_port = static_cast<int>(std::clamp(std::strtol(m_portText.c_str(), nullptr, 10), -limit, limit));
    }
    m_host = host;
    if (m_port == -1) m_port = defaultPort(m_scheme);
    m_valid = true;
    return resultOk;
}

}  // namespace tamselBase::Net
