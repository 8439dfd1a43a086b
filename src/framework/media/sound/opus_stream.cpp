#include "framework/media/sound/opus_stream.h"

#include <algorithm>

namespace tamselBase::Sound::Codec {

namespace {

constexpr int kChannels = 2;
constexpr std::uint32_t kRate = 48000;

}  // namespace

SoundStream_Opus::~SoundStream_Opus() {
    op_free(file_);
}

bool SoundStream_Opus::open() {
    const OpusFileCallbacks callbacks{
        [](void* source, unsigned char* buffer, int length) {
            return static_cast<int>(
                readSource(*static_cast<IO::Stream*>(source), buffer, static_cast<std::size_t>(length)));
        },
        [](void* source, opus_int64 offset, int whence) {
            return seekSource(*static_cast<IO::Stream*>(source), offset, whence);
        },
        [](void* source) -> opus_int64 { return static_cast<IO::Stream*>(source)->getPosition(); },
        nullptr,
    };
    file_ = op_open_callbacks(&source(), &callbacks, nullptr, 0, nullptr);
    channels_ = kChannels;
    sampleRate_ = kRate;
    return file_ != nullptr;
}

long SoundStream_Opus::read(std::span<unsigned char> out) {
    const int frames = op_read_stereo(file_, reinterpret_cast<opus_int16*>(out.data()),
                                      static_cast<int>(out.size() / sizeof(opus_int16)));
    return std::max(frames, 0) * kChannels * static_cast<long>(sizeof(opus_int16));
}

bool SoundStream_Opus::seekTo(long long sample) {
    const ogg_int64_t total = std::max<ogg_int64_t>(op_pcm_total(file_, -1), 0);
    return op_pcm_seek(file_, std::clamp<long long>(sample, 0, total)) == 0;
}

void* SoundStream_Opus::nextBlock() {
    block_.resize(static_cast<std::size_t>(OV_DECODE_SIZE));
    const std::size_t size = fill(block_);
    bufferSize_ = static_cast<int>(size);
    return size ? block_.data() : nullptr;
}

}  // namespace tamselBase::Sound::Codec
