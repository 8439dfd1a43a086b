#include "framework/core/container/member_streams.h"

#include <algorithm>

namespace tamselBase::IO::Private {

StreamPool& ClipStream::pool() {
    static StreamPool& s_Pool = *new StreamPool;  // streams may still be closed while the process ends
    return s_Pool;
}

ClipStream* ClipStream::create(Stream* base, std::int64_t start, std::int64_t end, std::int64_t tail) {
    auto* const clip = static_cast<ClipStream*>(pool().take([] { return new ClipStream; }));
    clip->m_base = base;
    clip->m_start = start;
    clip->m_end = end;
    clip->m_tail = tail;
    clip->m_position = 0;
    clip->m_baseIsAt = -1;
    clip->m_shared = false;
    return clip;
}

std::int64_t ClipStream::read(void* buffer, std::uint32_t size, std::uint32_t count) {
    if (!m_base) return -1;
    const std::int64_t left = m_end - m_start - m_position;
    if (m_position < 0 || left <= 0) return 0;
    const auto wanted = static_cast<std::uint32_t>(
        std::min({std::uint64_t{size} * count, static_cast<std::uint64_t>(left), std::uint64_t{INT32_MAX}}));
    const std::int64_t place = m_start + m_position;
    if ((m_shared || m_baseIsAt != place) && m_base->seek(place, SEEK_ORIGIN_BEGIN) != place) return -1;
    const std::int64_t got = m_base->read(buffer, wanted);
    if (got > 0) m_position += got;
    m_baseIsAt = got < 0 ? -1 : place + got;
    return got;
}

std::int64_t ClipStream::seek(std::int64_t offset, tagSEEK_ORIGIN origin) {
    switch (origin) {
        case SEEK_ORIGIN_BEGIN:
            return m_position = offset;
        case SEEK_ORIGIN_CURRENT:
            return m_position += offset;
        case SEEK_ORIGIN_END:
            return m_position = m_end - m_start - offset;
    }
    return -1;
}

int ClipStream::close() {
    if (!m_shared) QVCloseStream(&m_base);
    m_base = nullptr;
    return 0;
}

void ClipStream::dispose() {
    Stream* self = this;
    closePooled(pool(), &self, true);
}

}  // namespace tamselBase::IO::Private

namespace tamselBase::Data {

std::int64_t NtyObservFDS::readAt(std::int64_t position, void* buffer, std::uint32_t length) {
    std::lock_guard guard(m_lock);
    if (position != m_position && m_file->seek(position, IO::SEEK_ORIGIN_BEGIN) != position) {
        m_position = -1;
        return -1;
    }
    const std::int64_t got = m_file->read(buffer, length);
    m_position = got < 0 ? -1 : position + got;
    return got;
}

std::int64_t NtyObservFDS::getLength() {
    std::lock_guard guard(m_lock);
    return m_file->getLength();
}

std::int64_t NtyInnnerFDS::read(void* buffer, std::uint32_t size, std::uint32_t count) {
    if (!m_file) return -1;
    const auto length =
        static_cast<std::uint32_t>(std::min(std::uint64_t{size} * count, std::uint64_t{INT32_MAX}));
    const std::int64_t got = m_file->readAt(m_position, buffer, length);
    if (got > 0) m_position += got;
    return got;
}

std::int64_t NtyInnnerFDS::seek(std::int64_t offset, IO::tagSEEK_ORIGIN origin) {
    if (origin == IO::SEEK_ORIGIN_CURRENT) offset += m_position;
    if (origin == IO::SEEK_ORIGIN_END) offset = getLength() - offset;
    return offset < 0 ? -1 : m_position = offset;
}

int NtyInnnerFDS::close() {
    m_file.reset();
    return 0;
}

}  // namespace tamselBase::Data
