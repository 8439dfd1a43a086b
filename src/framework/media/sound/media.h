// What a port of the sound device plays: one sound stream or several, one after another. Nearly everything
// comes from a file and is decoded by the phone:
//
//     Media* medium = Media::fromFile(path, SOUND_STREAM_BUFFERED, 0);
//     ...
//     Media::dispose(&medium);  // after the port was unbound
#pragma once

#include <cstdint>
#include <memory>

#include "framework/core/io/stream.h"
#include "framework/core/util/lists.h"
#include "framework/media/sound/sound_stream.h"

namespace tamselBase::Sound {

class Media {
public:
    // Null when the file can't be opened or the type is none of the two. A hint of 0 goes by the extension.
    static Media* fromFile(const char* path, tagQV_SOUND_STREAM_TYPE type, unsigned hint);
    // Takes the stream over, also when it fails and gives null.
    static Media* fromStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type, unsigned hint);
    // With one stream that isn't attached yet.
    static Media* create(tagQV_SOUND_STREAM_TYPE type, unsigned hint);
    static Media* createEmptyMedia();
    static SoundStream* createInteralCodecStream(unsigned hint);
    // By the last four characters, in small letters: ".ogg"; else the fallback.
    static unsigned getTypeHintFromFileExt(const char* path, unsigned fallback);
    static void dispose(Media** media);

    Media() = default;
    virtual ~Media() = default;
    Media(const Media&) = delete;
    Media& operator=(const Media&) = delete;

    virtual void setPointer(void* pointer) { pointer_ = pointer; }
    void* getPointer() const { return pointer_; }

    // Of the current stream, the oldest one.
    virtual unsigned getStreamType() const;
    virtual int getAudioChannels() const;  // -1 without a stream
    virtual unsigned getAudioSampleRate() const;
    virtual int getAudioBitsPerSample() const;

    // The next block of PCM and its size in bytes; 0 when all streams are through. Valid until the next call.
    virtual int getAudioRawPCM(void** data);
    virtual void setAudioStreamPosition(long long sample);
    virtual void setLoop(bool loop);
    virtual void setLoopEx(int passes);  // or kEndlessPasses
    int getLoopEx() const;

    virtual int getStreamCount() const { return static_cast<int>(streams_.getCount()); }
    // Becomes the newest one; owned from now on. Gives the new count.
    virtual int addSoundStream(SoundStream* stream);
    // Lets all streams go.
    virtual int CLOWS();
    // Takes the other medium's streams into this one, the other one's newest first.
    virtual int SUCK(Media* other);

    SoundStream* getCurrentStream() const;

private:
    util::primitive_gueue<std::shared_ptr<SoundStream>> streams_;
    void* pointer_ = nullptr;
};

}  // namespace tamselBase::Sound
