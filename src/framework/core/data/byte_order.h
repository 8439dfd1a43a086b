// Numbers in files and messages: a reader that never goes past its bytes, and the matching append.
#pragma once

#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>

namespace tamselBase::Data {

// After a read past the end everything reads as 0 and ok() is false.
template <std::endian order>
class ByteReader {
public:
    explicit ByteReader(std::span<const std::uint8_t> bytes) : m_bytes(bytes) {}

    template <std::unsigned_integral T>
    T take() {
        const auto bytes = takeBytes(sizeof(T));
        T value = 0;
        for (std::size_t i = 0; i < bytes.size(); ++i) {
            const std::size_t place = order == std::endian::little ? i : sizeof(T) - 1 - i;
            value = static_cast<T>(value | static_cast<T>(T{bytes[i]} << 8 * place));
        }
        return value;
    }

    std::span<const std::uint8_t> takeBytes(std::size_t length) {
        if (length > m_bytes.size()) m_ok = false;
        if (!m_ok) return {};
        const auto taken = m_bytes.first(length);
        m_bytes = m_bytes.subspan(length);
        return taken;
    }

    bool ok() const { return m_ok; }
    std::span<const std::uint8_t> rest() const { return m_bytes; }

private:
    std::span<const std::uint8_t> m_bytes;
    bool m_ok = true;
};

using LittleEndianReader = ByteReader<std::endian::little>;
using BigEndianReader = ByteReader<std::endian::big>;

// To a std::string or a VariableBuffer.
template <std::endian order, std::unsigned_integral T, class Buffer>
void appendNumber(Buffer& out, T value) {
    char bytes[sizeof(T)];
    for (std::size_t i = 0; i < sizeof(T); ++i) {
        const std::size_t place = order == std::endian::little ? i : sizeof(T) - 1 - i;
        bytes[i] = static_cast<char>(value >> 8 * place);
    }
    out.append(bytes, sizeof bytes);
}

}  // namespace tamselBase::Data
