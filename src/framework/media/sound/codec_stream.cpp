#include "framework/media/sound/codec_stream.h"

#include <algorithm>
#include <cstdio>
#include <limits>

namespace tamselBase::Sound::Codec {

namespace {

constexpr std::size_t kBytesPerStep = 8192;
constexpr std::size_t kMaxSoundSize = std::numeric_limits<int>::max() - kBytesPerStep;

}  // namespace

int CodecStream::attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                              std::uint32_t containerFormat) {
    stream_.reset(stream);
    streamType_ = type;
    containerFormat_ = containerFormat;
    if (!stream || !open()) return 0;
    streamStat_ = ATTACHED;
    return 1;
}

std::size_t CodecStream::fill(std::span<unsigned char> out) {
    // Round down to complete frames. If the buffer is smaller than a frame, the codecs return 0, which would
    // look like the end of the data.
    const std::size_t frame = static_cast<std::size_t>(channels_) * sizeof(std::int16_t);
    const std::size_t room = out.size() / frame * frame;
    std::size_t written = 0;
    while (written < room && (!passEnded_ || startNextPass())) {
        if (const long got = read(out.subspan(written, room - written)); got > 0) {
            written += static_cast<std::size_t>(got);
            passHasSound_ = true;
        } else {
            passEnded_ = true;
            if (loopCount_ != kLoopForever) ++passesDone_;
        }
    }
    streamStat_ = written < room ? DATA_OVER : DECODING;
    return written;
}

bool CodecStream::startNextPass() {
    const int wanted = loopCount_;
    // Don't repeat an empty sound, because `fill` would never return.
    if (!passHasSound_ || (wanted != kLoopForever && passesDone_ >= wanted) || !seekTo(0)) return false;
    passEnded_ = passHasSound_ = false;
    return true;
}

void* CodecStream::getPcmData() {
    if (streamType_ != SOUND_STREAM_BUFFERED) return nextBlock();
    if (!allDecoded_) decodeAll();
    bufferSize_ = static_cast<int>(decodedSound_.size());
    return decodedSound_.empty() ? nullptr : decodedSound_.data();
}

int CodecStream::decodeAll() {
    std::size_t size = decodedSound_.size();
    long got = 1;
    while (got > 0 && size < kMaxSoundSize) {
        decodedSound_.resize(size + kBytesPerStep);
        got = read({decodedSound_.data() + size, kBytesPerStep});
        size += static_cast<std::size_t>(std::max(got, 0l));
    }
    decodedSound_.resize(size);
    bufferSize_ = static_cast<int>(size);
    allDecoded_ = passEnded_ = true;
    passHasSound_ = false;
    streamStat_ = ALL_DECODED;
    return bufferSize_;
}

int CodecStream::decode(unsigned char* out, int length, int* written) {
    *written = static_cast<int>(fill({out, static_cast<std::size_t>(std::max(length, 0))}));
    return streamStat_ == DATA_OVER;
}

void CodecStream::seek(long long sample) {
    if (allDecoded_) return;
    passesDone_ = 0;
    passHasSound_ = false;
    passEnded_ = !seekTo(sample);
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
