#include "framework/media/sound/codec_stream.h"

#include <algorithm>
#include <cstdio>
#include <limits>

namespace tamselBase::Sound::Codec {

namespace {

constexpr std::size_t kBytesPerStep = 8192;
constexpr std::size_t kLongestSound = std::numeric_limits<int>::max() - kBytesPerStep;

}  // namespace

int CodecStream::attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                              std::uint32_t containerFormat) {
    m_stream.reset(stream);
    m_streamType = type;
    m_containerFormat = containerFormat;
    if (!stream || !open()) return 0;
    m_streamStat = ATTACHED;
    return 1;
}

std::size_t CodecStream::fill(std::span<unsigned char> out) {
    std::size_t written = 0;
    while (!m_over && written < out.size()) {
        if (const long got = read(out.subspan(written)); got > 0) {
            written += static_cast<std::size_t>(got);
            m_passHasSound = true;
            continue;
        }
        // A pass without sound would be followed by others, for ever.
        const int wanted = m_loopCount;
        const bool last = wanted != -1 && ++m_passesDone >= wanted;
        m_over = last || !m_passHasSound || !seekTo(0);
        m_passHasSound = false;
    }
    m_streamStat = m_over ? DATA_OVER : DECODING;
    return written;
}

void* CodecStream::getPcmData() {
    if (m_streamType != SOUND_STREAM_BUFFERED) return nextBlock();
    if (!m_allDecoded) decodeAll();
    m_bufferSize = static_cast<int>(m_all.size());
    return m_all.empty() ? nullptr : m_all.data();
}

int CodecStream::decodeAll() {
    std::size_t size = m_all.size();
    long got = 1;
    while (got > 0 && size < kLongestSound) {
        m_all.resize(size + kBytesPerStep);
        got = read({m_all.data() + size, kBytesPerStep});
        size += static_cast<std::size_t>(std::max(got, 0l));
    }
    m_all.resize(size);
    m_bufferSize = static_cast<int>(size);
    m_allDecoded = m_over = true;
    m_streamStat = ALL_DECODED;
    return m_bufferSize;
}

int CodecStream::decode(unsigned char* out, int length, int* written) {
    *written = static_cast<int>(fill({out, static_cast<std::size_t>(std::max(length, 0))}));
    return m_over;
}

void CodecStream::seek(long long sample) {
    if (m_allDecoded) return;
    m_passesDone = 0;
    m_passHasSound = false;
    m_over = !seekTo(sample);
}

std::size_t readSource(IO::Stream& source, void* buffer, std::size_t length) {
    const auto most = std::min<std::size_t>(length, std::numeric_limits<std::int32_t>::max());
    const std::int64_t got = source.read(buffer, static_cast<std::uint32_t>(most));
    return got > 0 ? static_cast<std::size_t>(got) : 0;
}

int seekSource(IO::Stream& source, std::int64_t offset, int whence) {
    const std::int64_t position = whence == SEEK_END   ? source.seek(-offset, IO::SEEK_ORIGIN_END)
                                  : whence == SEEK_CUR ? source.seek(offset, IO::SEEK_ORIGIN_CURRENT)
                                                       : source.seek(offset, IO::SEEK_ORIGIN_BEGIN);
    return position < 0 ? -1 : 0;
}

}  // namespace tamselBase::Sound::Codec
