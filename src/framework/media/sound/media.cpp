#include "framework/media/sound/media.h"

#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/io/file_stream.h"
#include "framework/media/sound/file_sound_stream.h"
#include "framework/media/sound/opus_stream.h"
#include "framework/media/sound/vorbis_stream.h"

namespace tamselBase::Sound {

namespace {

std::unique_ptr<SoundStream> fileStreamOf(tagQV_SOUND_STREAM_TYPE type) {
    if (type == SOUND_STREAM_STREAMED) return std::make_unique<android::SoundStream_Default_FS>();
    if (type == SOUND_STREAM_BUFFERED) return std::make_unique<android::SoundStream_Default>();
    return nullptr;
}

Media* mediaWith(std::unique_ptr<SoundStream> stream) {
    if (!stream) return nullptr;
    auto media = std::make_unique<Media>();
    media->addSoundStream(stream.release());
    return media.release();
}

}  // namespace

Media* Media::fromFile(const char* path, tagQV_SOUND_STREAM_TYPE type, unsigned hint) {
    if (!path) return nullptr;
    const unsigned format = hint ? hint : getTypeHintFromFileExt(path, 0);
    // Only assets need a file descriptor, because other files are played by their path. Files that are
    // recognised as Vorbis by their extension are always opened without one.
    const bool plain = !hint && (format & SOUND_BY_FRAMEWORK);
    IO::StreamPointer file(
        IO::File::open(path, plain ? IO::FILE_MODE_READ : IO::FILE_MODE_READ | IO::FILE_MODE_DESCRIPTOR));
    auto stream = fileStreamOf(type);
    if (!file || !stream) return nullptr;
    stream->attachStream(file.release(), type, (format & SOUND_BY_FRAMEWORK) | SOUND_BY_PHONE);
    return mediaWith(std::move(stream));
}

Media* Media::fromStream(IO::Stream* source, tagQV_SOUND_STREAM_TYPE type, unsigned hint) {
    IO::StreamPointer owned(source);
    std::unique_ptr<SoundStream> stream(hint & SOUND_BY_PHONE ? fileStreamOf(type).release()
                                                              : createInteralCodecStream(hint));
    if (!owned || !stream || !stream->attachStream(owned.release(), type, hint)) return nullptr;
    return mediaWith(std::move(stream));
}

Media* Media::create(tagQV_SOUND_STREAM_TYPE type, unsigned hint) {
    return mediaWith(fileStreamOf(type));
}

Media* Media::createEmptyMedia() {
    return new Media;
}

SoundStream* Media::createInteralCodecStream(unsigned hint) {
    if (hint == SOUND_VORBIS) return new Codec::SoundStream_Vorbis;
    if (hint == SOUND_OPUS) return new Codec::SoundStream_Opus;
    return nullptr;
}

unsigned Media::getTypeHintFromFileExt(const char* path, unsigned fallback) {
    static constexpr std::pair<std::string_view, unsigned> kHints[] = {{".wav", SOUND_WAV},
                                                                       {".aif", SOUND_AIF},
                                                                       {".mp3", SOUND_MP3},
                                                                       {".m4a", SOUND_M4A},
                                                                       {".ogg", SOUND_VORBIS}};
    if (path) {
        for (const auto& [extension, hint] : kHints) {
            if (std::string_view(path).ends_with(extension)) return hint;
        }
    }
    return fallback;
}

void Media::dispose(Media** media) {
    if (media) delete std::exchange(*media, nullptr);
}

SoundStream* Media::getCurrentStream() const {
    return streams_.empty() ? nullptr : std::prev(streams_.end())->get();
}

unsigned Media::getStreamType() const {
    SoundStream* const stream = getCurrentStream();
    return stream ? stream->getStreamType() : unsigned{SOUND_STREAM_UNATTACHED};
}
int Media::getAudioChannels() const {
    SoundStream* const stream = getCurrentStream();
    return stream ? stream->getChannels() : -1;
}
unsigned Media::getAudioSampleRate() const {
    SoundStream* const stream = getCurrentStream();
    return stream ? stream->getSampleRate() : 0;
}
int Media::getAudioBitsPerSample() const {
    SoundStream* const stream = getCurrentStream();
    return stream ? stream->getBitsPerSample() : 0;
}

int Media::getAudioRawPCM(void** data) {
    *data = nullptr;
    while (SoundStream* const stream = getCurrentStream()) {
        *data = stream->getPcmData();
        const int size = *data ? stream->getBufferSize() : 0;
        if (size || getStreamCount() == 1) return size;
        streams_.take();
    }
    return 0;
}

void Media::setAudioStreamPosition(long long sample) {
    if (SoundStream* const stream = getCurrentStream()) stream->seek(sample);
}
void Media::setLoop(bool loop) {
    setLoopEx(loop ? kLoopForever : 0);
}
void Media::setLoopEx(int passes) {
    if (SoundStream* const stream = getCurrentStream()) stream->setLoopInt(passes);
}
int Media::getLoopEx() const {
    SoundStream* const stream = getCurrentStream();
    return stream ? stream->getLoopInt() : 0;
}

int Media::addSoundStream(SoundStream* stream) {
    if (stream) streams_.push(std::shared_ptr<SoundStream>(stream));
    return getStreamCount();
}

int Media::CLOWS() {
    streams_.clear();
    return kResultOk;
}

int Media::SUCK(Media* other) {
    const std::vector<std::shared_ptr<SoundStream>> streams(other->streams_.begin(), other->streams_.end());
    for (const auto& stream : streams) streams_.push(stream);
    return 1;
}

}  // namespace tamselBase::Sound
