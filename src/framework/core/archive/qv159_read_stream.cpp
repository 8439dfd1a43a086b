#include "framework/core/archive/qv159_read_stream.h"

#include <algorithm>

#include "framework/core/container/nty_reader.h"

namespace tamselBase::Data::QV159 {

IO::StreamPool& QV159ReadStream::s_Pool() {
    static auto* const pool = new IO::StreamPool;
    return *pool;
}

QV159ReadStream* QV159ReadStream::requireInstance() {
    return static_cast<QV159ReadStream*>(s_Pool().take([] { return new QV159ReadStream; }));
}

void QV159ReadStream::closeInstance(IO::Stream** stream, bool recycle) {
    IO::closePooled(s_Pool(), stream, recycle);
}

void QV159ReadStream::dispose() {
    IO::Stream* stream = this;
    closeInstance(&stream, true);
}

int QV159ReadStream::bindNty(NtyReader* reader, unsigned index, const TamselKey* key) {
    release();
    IO::Stream* stored = nullptr;
    const int code = reader->getStream(&stored, index, NtyReader::OWN_FILE);
    if (code < 0) return static_cast<int>(static_cast<std::uint32_t>(code) | MEMBER_NOT_OPENED);
    m_stored.reset(stored);

    const NtyReader::SegmentInfo* const member = reader->getSegment(index);
    m_decoder = StreamDecoder::create(cipherOfMember(member->flags, member->cipherKind), *m_stored, key);
    if (!m_decoder) {
        release();
        return CIPHER_NOT_SUPPORTED;
    }
    m_length = member->plainLength();
    return 0;
}

std::int64_t QV159ReadStream::read(void* buffer, std::uint32_t size, std::uint32_t count) {
    const std::int64_t left = m_length - m_position;
    const std::uint64_t wanted = std::uint64_t{size} * count;
    if (left <= 0 || !wanted || !m_decoder) return 0;
    const auto length = static_cast<std::uint32_t>(std::min<std::uint64_t>(wanted, left));
    const std::int64_t got = m_decoder->decode(buffer, length);
    // The container ends before its member does, or the member isn't made of whole blocks.
    if (got <= 0) {
        m_hasFailed = true;
        return -1;
    }
    m_position += got;
    return got;
}

std::int64_t QV159ReadStream::seek(std::int64_t offset, IO::tagSEEK_ORIGIN origin) {
    std::int64_t position = offset;
    if (origin == IO::SEEK_ORIGIN_CURRENT) position = m_position + offset;
    if (origin == IO::SEEK_ORIGIN_END) position = m_length - offset;
    if (position < 0 || !m_decoder) return -1;
    if (position != m_position) m_decoder->seek(position);
    return m_position = position;
}

int QV159ReadStream::close() {
    release();
    return 0;
}

void QV159ReadStream::release() {
    m_decoder.reset();
    m_stored.reset();
    m_length = m_position = 0;
    m_hasFailed = false;
}

}  // namespace tamselBase::Data::QV159
