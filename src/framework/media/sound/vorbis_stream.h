// Ogg Vorbis, decoded by the framework. While one half of its buffers is played, the other one is filled.
#pragma once

#include <vorbis/vorbisfile.h>

#include <array>
#include <vector>

#include "framework/media/sound/codec_stream.h"

namespace tamselBase::Sound::Codec {

class SoundStream_Vorbis : public CodecStream {
public:
    static inline int OV_DECODE_SIZE = 8192;  // bytes of PCM in a block

    SoundStream_Vorbis() = default;
    ~SoundStream_Vorbis() override;

    int attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                     std::uint32_t containerFormat) override;
    void seek(long long sample) override;

private:
    static constexpr std::size_t kHalf = 4;

    struct DecodeBuffer {
        std::vector<unsigned char> data;
        std::size_t size = 0;  // 0 once the data is over
    };

    bool open() override;
    long read(std::span<unsigned char> out) override;
    bool seekTo(long long sample) override;
    void* nextBlock() override;
    // Fills the half that starts there.
    void prefetch(std::size_t first);

    OggVorbis_File m_file{};
    std::array<DecodeBuffer, 2 * kHalf> m_ring;
    std::size_t m_next = 0;  // to be handed out
    bool m_prefetched = false;
};

}  // namespace tamselBase::Sound::Codec
