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

    bool isValid() const { return valid_; }
    // The texts are null while the URL is invalid.
    const char* getScheme() const { return valid_ ? scheme_.c_str() : nullptr; }
    const char* getHost() const { return valid_ ? host_.c_str() : nullptr; }
    // Null when the URL names no port.
    const char* getPortText() const { return hasPortText_ ? portText_.c_str() : nullptr; }
    const char* getPath() const { return valid_ ? path_.c_str() : nullptr; }
    // -1 for an invalid URL, or when neither the text nor the scheme tells a port.
    int getPort() const { return port_; }

private:
    std::string scheme_;
    std::string host_;
    std::string portText_;
    std::string path_;
    int port_ = -1;
    bool hasPortText_ = false;
    bool valid_ = false;
};

}  // namespace tamselBase::Net
