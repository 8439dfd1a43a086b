// Reads one member of a container, deciphered, from any place. The archive pool hands these out for every
// member that is not compressed. They come from a pool; QVCloseStream gives them back.
#pragma once

#include <memory>

#include "framework/core/archive/stream_decoders.h"
#include "framework/core/io/stream_pool.h"

namespace tamselBase::Data {
class NtyReader;
}

namespace tamselBase::Data::QV159 {

class QV159ReadStream : public IO::Stream {
public:
    static constexpr int CIPHER_NOT_SUPPORTED = static_cast<int>(0x80008002u);
    // Added to the reader's own code when the member's stored bytes can't be opened.
    static constexpr std::uint32_t MEMBER_NOT_OPENED = 0x80018000;

    static QV159ReadStream* requireInstance();
    static void closeInstance(IO::Stream** stream, bool recycle);

    QV159ReadStream() : Stream(CAN_READ | CAN_SEEK) {}
    ~QV159ReadStream() override { release(); }

    // Key and reader are needed during the call only.
    int bindNty(NtyReader* reader, unsigned index, const TamselKey* key);
    // Whether a read has failed since, for those whose own reader takes a failure for the end.
    bool hasFailed() const { return hasFailed_; }

    using Stream::read;
    using Stream::write;
    std::int64_t read(void* buffer, std::uint32_t size, std::uint32_t count) override;
    // -1, and no move, for a place before the start. Past the end there is nothing to read.
    std::int64_t seek(std::int64_t offset, IO::tagSEEK_ORIGIN origin) override;
    std::int64_t getPosition() override { return position_; }
    std::int64_t getLength() override { return length_; }
    int close() override;
    void dispose() override;

private:
    void release();

    static IO::StreamPool& s_Pool();

    IO::StreamPointer stored_;
    std::unique_ptr<StreamDecoder> decoder_;
    std::int64_t length_ = 0;  // of the plain bytes
    std::int64_t position_ = 0;
    bool hasFailed_ = false;
};

}  // namespace tamselBase::Data::QV159
