// Base of the sounds that the framework decodes itself. Counts the passes of a loop, and hands out buffered
// sounds whole; a codec only opens, reads and seeks.
#pragma once

#include <cstdint>
#include <span>

#include "framework/core/util/variable_buffer.h"
#include "framework/media/sound/sound_stream.h"

namespace tamselBase::Sound::Codec {

class CodecStream : public SoundStream {
public:
    int attachStream(IO::Stream* stream, tagQV_SOUND_STREAM_TYPE type,
                     std::uint32_t containerFormat) override;
    void* getPcmData() override;
    void seek(long long sample) override;

    // One pass over the rest of the data, kept in memory, whatever the loop. The length in bytes.
    virtual int decodeAll();
    // Fills out with all passes, one after another. 1 when the data is over, else 0.
    virtual int decode(unsigned char* out, int length, int* written);

protected:
    // What the stream's status says of it.
    enum Status : std::uint32_t {
        ATTACHED = 1,
        DECODING = 0x804000,
        DATA_OVER = 0x808000,
        ALL_DECODED = 0x1808001,
    };

    // Sets channels and rate of the PCM that will be read. False when this is no sound of the codec.
    virtual bool open() = 0;
    // Bytes read, whole frames; 0 or less at the end and for damaged data.
    virtual long read(std::span<unsigned char> out) = 0;
    virtual bool seekTo(long long sample) = 0;
    // The next block of a streamed sound, with its size in bufferSize_.
    virtual void* nextBlock() = 0;

    // Whole frames, with as many passes as are wanted by now. Less than fits in when the data is over.
    std::size_t fill(std::span<unsigned char> out);
    IO::Stream& source() { return *stream_; }

private:
    bool startNextPass();

    IO::StreamPointer stream_;
    util::VariableBuffer decodedSound_;
    bool allDecoded_ = false;
    bool passEnded_ = false;
    bool passHasSound_ = false;
};

// The source's bytes as the codec libraries want them read: 0 for a failure, seeking from the end forwards.
std::size_t readSource(IO::Stream& source, void* buffer, std::size_t length);
int seekSource(IO::Stream& source, std::int64_t offset, int whence);

}  // namespace tamselBase::Sound::Codec
