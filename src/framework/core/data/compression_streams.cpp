#include "framework/core/data/compression_streams.h"

#include <algorithm>
#include <array>
#include <cstddef>

#include "framework/core/data/checksum.h"
#include "framework/core/io/stream.h"
#include "framework/core/platform/result.h"

namespace tamselBase::Data::Compression {
namespace {

// Smaller blocks cost: zlib copies its window after each.
constexpr std::size_t blockSize = 16 * 1024;
constexpr std::size_t inflatedBlockSize = 64 * 1024;

// Ends the zlib state with the scope.
struct ZlibState : z_stream {
    explicit ZlibState(int (*endFunction)(z_streamp)) : z_stream{}, end(endFunction) {}
    ~ZlibState() { end(this); }
    ZlibState(const ZlibState&) = delete;
    ZlibState& operator=(const ZlibState&) = delete;

    int (*end)(z_streamp);
};

// A stream may give less than it was asked for before its end. -1 only when nothing could be read.
std::int64_t readBlock(IO::Stream& source, std::array<Bytef, blockSize>& block) {
    std::int64_t total = 0;
    while (total < static_cast<std::int64_t>(blockSize)) {
        const std::int64_t got = source.read(
            block.data() + total, static_cast<std::uint32_t>(blockSize - static_cast<std::size_t>(total)));
        if (got < 0 && !total) return -1;
        if (got <= 0) break;
        total += got;
    }
    return total;
}

}  // namespace

int GzStreamDeflater::deflate(IO::Stream* source, IO::Stream* destination, tagQV_DEFLATE_RESULT* result) {
    if (!source || !destination || !result) return resultFailed;
    *result = {};
    ZlibState zlib(deflateEnd);
    if (deflateInit(&zlib, Z_BEST_COMPRESSION) != Z_OK) return resultFailed;

    std::array<Bytef, blockSize> input, output;
    bool atEnd = false;
    for (int status = Z_OK; status != Z_STREAM_END;) {
        if (!zlib.avail_in && !atEnd) {
            const std::int64_t got = readBlock(*source, input);
            if (got < 0) return resultFailed;
            const auto length = static_cast<std::uint32_t>(got);
            result->inputBytes += length;
            result->inputChecksum = QV_adler32(result->inputChecksum, input.data(), length);
            zlib.next_in = input.data();
            zlib.avail_in = length;
            atEnd = length < blockSize;
        }
        zlib.next_out = output.data();
        zlib.avail_out = output.size();
        status = ::deflate(&zlib, atEnd ? Z_FINISH : Z_NO_FLUSH);
        if (status != Z_OK && status != Z_STREAM_END && status != Z_BUF_ERROR) return resultFailed;

        const auto made = static_cast<std::uint32_t>(output.size() - zlib.avail_out);
        if (made && destination->write(output.data(), made) != made) return resultFailed;
        result->outputBytes += made;
        result->outputChecksum = QV_adler32(result->outputChecksum, output.data(), made);
    }
    return resultOk;
}

int GzStreamInflater::inflate(IO::Stream* source, IO::Stream* destination, std::uint64_t* size) {
    if (!source || !destination || !size) return resultFailed;
    ZlibState zlib(inflateEnd);
    if (inflateInit(&zlib) != Z_OK) return resultFailed;

    std::array<Bytef, blockSize> input;
    std::array<Bytef, inflatedBlockSize> output;
    std::uint64_t total = 0;
    for (;;) {
        if (!zlib.avail_in) {
            zlib.next_in = input.data();
            zlib.avail_in = static_cast<uInt>(std::max<std::int64_t>(0, readBlock(*source, input)));
        }
        const bool atEnd = !zlib.avail_in;
        zlib.next_out = output.data();
        zlib.avail_out = output.size();
        const int status = ::inflate(&zlib, Z_NO_FLUSH);
        if (status != Z_OK && status != Z_STREAM_END && status != Z_BUF_ERROR) return resultFailed;

        const auto made = static_cast<std::uint32_t>(output.size() - zlib.avail_out);
        if (made && destination->write(output.data(), made) != made) return resultFailed;
        total += made;
        if (status == Z_STREAM_END || (atEnd && !made)) break;
    }
    *size = total;
    return resultOk;
}

GZinflater::~GZinflater() {
    if (m_state == State::RUNNING) inflateEnd(&m_zlib);
}

int GZinflater::inflate(const void* input, int inputLength, void* output, int outputCapacity, bool finish) {
    constexpr int zlibOrGzip = MAX_WBITS + 32;
    if (m_state == State::UNUSED) {
        if (inflateInit2(&m_zlib, zlibOrGzip) != Z_OK) return -1;
        m_state = State::RUNNING;
    }
    if (input && input != m_lastInput) {
        m_lastInput = input;
        m_zlib.next_in = static_cast<Bytef*>(const_cast<void*>(input));
        m_zlib.avail_in = static_cast<uInt>(std::max(0, inputLength));
    }
    if (!m_zlib.avail_in) return 0;
    if (m_state == State::ENDED || !output || outputCapacity < 0) return -1;

    m_zlib.next_out = static_cast<Bytef*>(output);
    m_zlib.avail_out = static_cast<uInt>(outputCapacity);
    const int status = ::inflate(&m_zlib, finish ? Z_FINISH : Z_NO_FLUSH);
    if (status < 0 || status == Z_NEED_DICT) return -1;
    if (status == Z_STREAM_END || finish) {
        inflateEnd(&m_zlib);
        m_state = State::ENDED;
    }
    return outputCapacity - static_cast<int>(m_zlib.avail_out);
}

}  // namespace tamselBase::Data::Compression
