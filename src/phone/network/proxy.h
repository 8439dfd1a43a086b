// The phone uses the proxy settings of this computer, except for connections to the computer itself, which a
// proxy can't reach.
#pragma once

#include <string>

namespace phone::network {

// Returns the hosts to connect to without a proxy, in libcurl's format: this computer and the hosts in the
// `no_proxy` environment variable.
std::string namesWithoutProxy();

}  // namespace phone::network
