// The desk's proxy settings hold for the phone too, except for this machine itself: no proxy reaches that.
#pragma once

#include <string>

namespace phone::network {

// Those of the environment and this machine's own, as libcurl takes them.
std::string namesWithoutProxy();

}  // namespace phone::network
