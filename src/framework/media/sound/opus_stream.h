// Opus, decoded by the framework: always to two channels at 48 kHz, whatever was recorded.
#pragma once

#include <opusfile.h>

#include <vector>

#include "framework/media/sound/codec_stream.h"

namespace tamselBase::Sound::Codec {

class SoundStream_Opus : public CodecStream {
public:
    static inline int OV_DECODE_SIZE = 8192;  // bytes of PCM in a block

    SoundStream_Opus() = default;
    ~SoundStream_Opus() override;

private:
    bool open() override;
    long read(std::span<unsigned char> out) override;
    bool seekTo(long long sample) override;
    void* nextBlock() override;

    OggOpusFile* file_ = nullptr;
    std::vector<unsigned char> block_;
};

}  // namespace tamselBase::Sound::Codec
