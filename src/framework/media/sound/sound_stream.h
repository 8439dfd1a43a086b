// One sound inside a medium. It either describes a file that the phone decodes (file_sound_stream.h) or
// decodes into blocks of 16-bit PCM itself (codec_stream.h).
#pragma once

#include <atomic>
#include <cstdint>

#include "framework/core/io/stream.h"
#include "framework/core/platform/result.h"

namespace tamselBase::Sound {

enum tagQV_SOUND_STREAM_TYPE : std::uint32_t {
    SOUND_STREAM_STREAMED = 0x20000000,    // music, voices: tells when it begins and ends
    SOUND_STREAM_BUFFERED = 0x40000000,    // effects: kept in memory, tells nothing
    SOUND_STREAM_UNATTACHED = 0x80000000,  // no source yet
};

// Who decodes a sound, and what it is.
enum tagSOUND_FORMAT : std::uint32_t {
    SOUND_BY_PHONE = 0x80000000,
    SOUND_BY_FRAMEWORK = 0x40000000,
    SOUND_WAV = 0x80000001,
    SOUND_AIF = 0x80000002,
    SOUND_MP3 = 0x80000003,
    SOUND_M4A = 0x80000004,
    SOUND_VORBIS = 0x40000002,
    SOUND_OPUS = 0x40000003,
};

// In place of a number of passes.
inline constexpr int kLoopForever = -1;

class SoundStream {
public:
    SoundStream() = default;
    virtual ~SoundStream() = default;
    SoundStream(const SoundStream&) = delete;
    SoundStream& operator=(const SoundStream&) = delete;

    virtual std::uint32_t getStreamType() { return streamType_; }
    virtual int getChannels() { return channels_; }
    virtual std::uint32_t getSampleRate() { return sampleRate_; }
    virtual int getBitsPerSample() { return bitsPerSample_; }

    // The next block, null when there is no more. Its size in bytes stands in getBufferSize.
    virtual void* getPcmData() { return nullptr; }
    virtual int getBufferSize() { return bufferSize_; }

    // Passes over the data: kLoopForever for a loop; 0 and 1 both mean once.
    virtual void setLoopInt(int passes) { loopCount_ = passes; }
    int getLoopInt() const { return loopCount_; }
    // To a PCM sample; all passes are played again from there.
    virtual void seek(long long sample) {}

    virtual int unload() { return 1; }
    virtual int reload() { return 1; }
    virtual void dispose() {}
    virtual std::uint32_t getStreamStat() { return streamStat_; }
    virtual std::uint32_t getContainerFormat() { return containerFormat_; }
    // As for streams of files: 0 with the thing in *out, or 0x80000000.
    virtual int queryInterface(const IO::_tagQV_IID& iid, void** out) { return kResultFailed; }

    // Takes the source over, whatever comes of it. 1, or 0 when it holds no such sound.
    virtual int attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                             std::uint32_t containerFormat) = 0;

protected:
    std::int32_t bufferSize_ = 0;
    std::int32_t channels_ = 0;
    std::uint32_t sampleRate_ = 0;  // Hz
    std::int32_t bitsPerSample_ = 16;
    std::atomic<std::int32_t> loopCount_ = 1;
    std::int32_t passesDone_ = 0;
    std::uint32_t streamStat_ = 0;
    std::uint32_t streamType_ = SOUND_STREAM_UNATTACHED;
    std::uint32_t containerFormat_ = 0;
};

}  // namespace tamselBase::Sound
