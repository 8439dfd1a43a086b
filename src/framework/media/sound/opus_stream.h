// An Opus sound that is decoded by the framework. The output is always 48 kHz stereo.
#pragma once

#include <opusfile.h>

#include <vector>

#include "framework/media/sound/codec_stream.h"

namespace tamselBase::Sound::Codec {

class SoundStream_Opus : public CodecStream {
public:
    static inline int OV_DECODE_SIZE = 8192;  // size of a PCM block in bytes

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
