#include "framework/core/archive/nty_apu.h"

#include <cstring>

namespace tamselBase::util::GNP {

void NtyAPU::set(const char* name) {
    name_.assign(name ? name : "", name ? strnlen(name, kMaxNameLength) : 0);
    volume_.clear();
    fullName_.clear();
    member_ = name_;
    const size_t prefix = name_.find(kPrefix);
    hasVolume_ = prefix != std::string::npos;
    if (!hasVolume_) return;

    const size_t start = prefix + strlen(kPrefix);
    const size_t end = name_.find('/', start);
    volume_ = name_.substr(start, end == std::string::npos ? end : end - start);
    member_ = end == std::string::npos ? "" : name_.substr(end + 1);
    fullName_ = kPrefix + volume_ + "/" + member_;
}

}  // namespace tamselBase::util::GNP
