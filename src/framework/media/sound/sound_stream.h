// One stream of a sound (media.h). It either refers to a file that the phone decodes (file_sound_stream.h),
// or decodes the data to 16-bit PCM itself (codec_stream.h).
#pragma once

#include <atomic>
#include <cstdint>

#include "framework/core/io/stream.h"
#include "framework/core/platform/result.h"

namespace tamselBase::Sound {

enum tagQV_SOUND_STREAM_TYPE : std::uint32_t {
    SOUND_STREAM_STREAMED = 0x20000000,    // for music and voices; sends events
    SOUND_STREAM_BUFFERED = 0x40000000,    // for effects; kept in memory, sends no events
    SOUND_STREAM_UNATTACHED = 0x80000000,  // no source yet
};

// Sound formats. SOUND_BY_PHONE and SOUND_BY_FRAMEWORK are flags that say who decodes the format.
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

// The loop count of a sound that repeats until it is stopped.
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

    // Returns the next block, or null if there is none. `getBufferSize` returns the size of the block in
    // bytes.
    virtual void* getPcmData() { return nullptr; }
    virtual int getBufferSize() { return bufferSize_; }

    // Sets how many times the sound is played, or kLoopForever. 0 has the same effect as 1.
    virtual void setLoopInt(int passes) { loopCount_ = passes; }
    int getLoopInt() const { return loopCount_; }
    // Seeks to a PCM sample and resets the loop counter.
    virtual void seek(long long sample) {}

    virtual int unload() { return 1; }
    virtual int reload() { return 1; }
    virtual void dispose() {}
    virtual std::uint32_t getStreamStat() { return streamStat_; }
    virtual std::uint32_t getContainerFormat() { return containerFormat_; }
    // Like IO::Stream::queryInterface: returns 0 and stores the requested value in `out`, or returns
    // 0x80000000 on failure.
    virtual int queryInterface(const IO::_tagQV_IID& iid, void** out) { return kResultFailed; }

    // Takes ownership of the source, even on failure. Returns 1, or 0 if this class can't decode the source.
    virtual int attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                             std::uint32_t containerFormat) = 0;

protected:
    std::int32_t bufferSize_ = 0;
    std::int32_t channels_ = 0;
    std::uint32_t sampleRate_ = 0;  // in Hz
    std::int32_t bitsPerSample_ = 16;
    std::atomic<std::int32_t> loopCount_ = 1;
    std::int32_t passesDone_ = 0;
    std::uint32_t streamStat_ = 0;
    std::uint32_t streamType_ = SOUND_STREAM_UNATTACHED;
    std::uint32_t containerFormat_ = 0;
};

}  // namespace tamselBase::Sound
