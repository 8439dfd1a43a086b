#include "framework/media/sound/vorbis_stream.h"

#include <algorithm>

namespace tamselBase::Sound::Codec {

SoundStream_Vorbis::~SoundStream_Vorbis() {
    if (file_.datasource) ov_clear(&file_);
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
    if (ov_open_callbacks(&source(), &file_, nullptr, 0, callbacks) != 0) {
        file_ = {};
        return false;
    }
    const vorbis_info* const info = ov_info(&file_, -1);
    if (!info) return false;
    channels_ = info->channels;
    sampleRate_ = static_cast<std::uint32_t>(info->rate);
    return true;
}

int SoundStream_Vorbis::attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                                     std::uint32_t containerFormat) {
    if (!CodecStream::attachStream(stream, type, containerFormat)) return 0;
    if (type == SOUND_STREAM_STREAMED) prefetch(kMinReadyBlocks);
    return 1;
}

long SoundStream_Vorbis::read(std::span<unsigned char> out) {
    constexpr int kLittleEndian = 0, kBytesPerSample = 2, kSigned = 1;
    int section = 0;
    return ov_read(&file_, reinterpret_cast<char*>(out.data()), static_cast<int>(out.size()), kLittleEndian,
                   kBytesPerSample, kSigned, &section);
}

bool SoundStream_Vorbis::seekTo(long long sample) {
    const ogg_int64_t total = std::max<ogg_int64_t>(ov_pcm_total(&file_, -1), 0);
    return ov_pcm_seek(&file_, std::clamp<long long>(sample, 0, total)) == 0;
}

void SoundStream_Vorbis::seek(long long sample) {
    CodecStream::seek(sample);
    ready_ = 0;
}

void SoundStream_Vorbis::prefetch(std::size_t count) {
    for (; ready_ < count; ++ready_) {
        DecodeBuffer& buffer = ring_[(next_ + ready_) % ring_.size()];
        buffer.data.resize(static_cast<std::size_t>(OV_DECODE_SIZE));
        buffer.size = fill(buffer.data);
        if (!buffer.size) return;
    }
}

void* SoundStream_Vorbis::nextBlock() {
    if (ready_ < kMinReadyBlocks) prefetch(ring_.size());
    bufferSize_ = 0;
    if (!ready_) return nullptr;
    DecodeBuffer& buffer = ring_[next_];
    next_ = (next_ + 1) % ring_.size();
    --ready_;
    bufferSize_ = static_cast<int>(buffer.size);
    return buffer.data.data();
}

}  // namespace tamselBase::Sound::Codec
