#include "framework/core/io/stream_reading.h"

#include <array>

namespace tamselBase::IO {

std::int64_t readFully(Stream& stream, void* buffer, std::uint32_t length) {
    std::uint32_t done = 0;
    while (done < length) {
        const std::int64_t got = stream.read(static_cast<char*>(buffer) + done, length - done);
        if (got < 0 && !done) return -1;
        if (got <= 0) break;
        done += static_cast<std::uint32_t>(got);
    }
    return done;
}

std::optional<std::vector<std::uint8_t>> readAll(Stream& stream) {
    const std::int64_t length = stream.getLength();
    if (length < 0 || length > INT32_MAX) return std::nullopt;
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(length));
    if (readFully(stream, bytes.data(), static_cast<std::uint32_t>(length)) != length) return std::nullopt;
    return bytes;
}

bool appendRest(Stream& stream, util::VariableBuffer& out) {
    std::array<char, 8192> piece;
    std::int64_t got;
    while ((got = stream.read(piece.data(), piece.size())) > 0)
        out.append(piece.data(), static_cast<std::size_t>(got));
    return got == 0;
}

}  // namespace tamselBase::IO
