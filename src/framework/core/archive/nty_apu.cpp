#include "framework/core/archive/nty_apu.h"

#include <cstring>

namespace tamselBase::util::GNP {

void NtyAPU::set(const char* name) {
    m_name.assign(name ? name : "", name ? strnlen(name, longestName) : 0);
    m_volume.clear();
    m_fullName.clear();
    m_member = m_name;
    const size_t prefix = m_name.find(PREFIX);
    m_hasVolume = prefix != std::string::npos;
    if (!m_hasVolume) return;

    const size_t start = prefix + strlen(PREFIX);
    const size_t end = m_name.find('/', start);
    m_volume = m_name.substr(start, end == std::string::npos ? end : end - start);
    m_member = end == std::string::npos ? "" : m_name.substr(end + 1);
    m_fullName = PREFIX + m_volume + "/" + m_member;
}

}  // namespace tamselBase::util::GNP
