// A URL of the form scheme://host[:port][/path] in its parts, with the usual port of well-known schemes.
// The MQTT service finds its broker with it.
#pragma once

#include <string>

namespace tamselBase::Net {

class HKURL {
public:
    virtual ~HKURL() = default;

    // 0, or 0x80000000 for a text without "://", which leaves the URL invalid.
    int parse(const char* text);

    bool isValid() const { return m_valid; }
    // The texts are null while the URL is invalid.
    const char* getScheme() const { return m_valid ? m_scheme.c_str() : nullptr; }
    const char* getHost() const { return m_valid ? m_host.c_str() : nullptr; }
    // Null when the URL names no port.
    const char* getPortText() const { return m_hasPortText ? m_portText.c_str() : nullptr; }
    const char* getPath() const { return m_valid ? m_path.c_str() : nullptr; }
    // -1 for an invalid URL, or when neither the text nor the scheme tells a port.
    int getPort() const { return m_port; }

private:
    std::string m_scheme;
    std::string m_host;
    std::string m_portText;
    std::string m_path;
    int m_port = -1;
    bool m_hasPortText = false;
    bool m_valid = false;
};

}  // namespace tamselBase::Net
