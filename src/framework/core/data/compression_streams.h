// Compression over zlib: from stream to stream in the zlib format (saved battles, archive members), and step
// by step from memory to memory, where gzip data is taken, too.
#pragma once

#include <zlib.h>

#include <cstdint>

namespace tamselBase::IO {
class Stream;
}

namespace tamselBase::Data::Compression {

// Checksums are Adler-32 from 0.
struct tagQV_DEFLATE_RESULT {
    std::uint64_t inputBytes;
    std::uint64_t outputBytes;
    std::uint32_t inputChecksum;
    std::uint32_t outputChecksum;
};

class StreamDeflater {
public:
    virtual ~StreamDeflater() = default;
    // 0 or 0x80000000.
    virtual int deflate(IO::Stream* source, IO::Stream* destination, tagQV_DEFLATE_RESULT* result) = 0;
};

class GzStreamDeflater : public StreamDeflater {
public:
    int deflate(IO::Stream* source, IO::Stream* destination, tagQV_DEFLATE_RESULT* result) override;
};

class StreamInflater {
public:
    virtual ~StreamInflater() = default;
    // 0 with the number of bytes written in *size, or 0x80000000.
    virtual int inflate(IO::Stream* source, IO::Stream* destination, std::uint64_t* size) = 0;
};

// A source that is cut short is no failure: it gives the bytes that could be made. Callers that must know
// compare size and checksum.
class GzStreamInflater : public StreamInflater {
public:
    int inflate(IO::Stream* source, IO::Stream* destination, std::uint64_t* size) override;
};

class inflater {
public:
    virtual ~inflater() = default;
    virtual void reset() = 0;
    virtual int inflate(const void* input, int inputLength, void* output, int outputCapacity,
                        bool finish) = 0;
    virtual int flush() { return 0; }
};

// One compressed piece of data for each object.
class GZinflater : public inflater {
public:
    GZinflater() = default;
    ~GZinflater() override;
    GZinflater(const GZinflater&) = delete;
    GZinflater& operator=(const GZinflater&) = delete;

    // The next input counts as new even when it stands at the same address.
    void reset() override { lastInput_ = nullptr; }
    // Bytes written; 0 when no input is waiting, -1 on a failure. The same input pointer, or null, goes on
    // with what is left of the input.
    int inflate(const void* input, int inputLength, void* output, int outputCapacity, bool finish) override;

private:
    enum class State { UNUSED, RUNNING, ENDED };

    z_stream zlib_{};
    State state_ = State::UNUSED;
    const void* lastInput_ = nullptr;
};

}  // namespace tamselBase::Data::Compression
