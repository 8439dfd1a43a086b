#include "framework/media/sound/vorbis_stream.h"

#include <algorithm>

namespace tamselBase::Sound::Codec {

SoundStream_Vorbis::~SoundStream_Vorbis() {
    if (m_file.datasource) ov_clear(&m_file);
}

bool SoundStream_Vorbis::open() {
    const ov_callbacks callbacks{
        [](void* buffer, std::size_t size, std::size_t count, void* source) {
            return size ? readSource(*static_cast<IO::Stream*>(source), buffer, size * count) / size : 0;
        },
        [](void* source, ogg_int64_t offset, int whence) {
            return seekSource(*static_cast<IO::Stream*>(source), offset, whence);
        },
        nullptr,
        [](void* source) { return static_cast<long>(static_cast<IO::Stream*>(source)->getPosition()); },
    };
    if (ov_open_callbacks(&source(), &m_file, nullptr, 0, callbacks) != 0) {
        m_file = {};
        return false;
    }
    const vorbis_info* const info = ov_info(&m_file, -1);
    if (!info) return false;
    m_channels = info->channels;
    m_sampleRate = static_cast<std::uint32_t>(info->rate);
    return true;
}

int SoundStream_Vorbis::attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                                     std::uint32_t containerFormat) {
    if (!CodecStream::attachStream(stream, type, containerFormat)) return 0;
    if (type == SOUND_STREAM_STREAMED) prefetch(0);
    return 1;
}

long SoundStream_Vorbis::read(std::span<unsigned char> out) {
    constexpr int kLittleEndian = 0, kBytesPerSample = 2, kSigned = 1;
    int section = 0;
    return ov_read(&m_file, reinterpret_cast<char*>(out.data()), static_cast<int>(out.size()), kLittleEndian,
                   kBytesPerSample, kSigned, &section);
}

bool SoundStream_Vorbis::seekTo(long long sample) {
    const ogg_int64_t total = std::max<ogg_int64_t>(ov_pcm_total(&m_file, -1), 0);
    return ov_pcm_seek(&m_file, std::clamp<long long>(sample, 0, total)) == 0;
}

void SoundStream_Vorbis::seek(long long sample) {
    CodecStream::seek(sample);
    m_prefetched = false;
}

void SoundStream_Vorbis::prefetch(std::size_t first) {
    for (std::size_t i = first; i < first + kHalf; ++i) {
        m_ring[i].data.resize(static_cast<std::size_t>(OV_DECODE_SIZE));
        m_ring[i].size = fill(m_ring[i].data);
    }
    m_prefetched = true;
}

void* SoundStream_Vorbis::nextBlock() {
    if (!m_prefetched) {
        prefetch(0);
        m_next = 0;
    }
    const DecodeBuffer& buffer = m_ring[m_next];
    // With the first buffer of a half, the other half has been played.
    if (m_next % kHalf == 0) prefetch(m_next ? 0 : kHalf);
    m_next = (m_next + 1) % m_ring.size();
    m_bufferSize = static_cast<int>(buffer.size);
    return buffer.size ? const_cast<unsigned char*>(buffer.data.data()) : nullptr;
}

}  // namespace tamselBase::Sound::Codec
