// A growable byte buffer: envelopes, requests, containers and codecs fill it. A zero byte, which the size
// does not count, always follows the content.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace tamselBase::util {

class VariableBuffer {
public:
    VariableBuffer() = default;
    explicit VariableBuffer(std::size_t capacity) { m_bytes.reserve(capacity); }

    // Both give the new size. The bytes may be part of this buffer.
    std::size_t append(const void* data, std::size_t length) {
        if (length) m_bytes.append(static_cast<const char*>(data), length);
        return m_bytes.size();
    }
    std::size_t append(char c) {
        m_bytes.push_back(c);
        return m_bytes.size();
    }

    // Never null.
    std::uint8_t* data() { return reinterpret_cast<std::uint8_t*>(m_bytes.data()); }
    const std::uint8_t* data() const { return reinterpret_cast<const std::uint8_t*>(m_bytes.data()); }
    std::size_t size() const { return m_bytes.size(); }
    bool empty() const { return m_bytes.empty(); }
    std::span<const std::uint8_t> bytes() const { return {data(), size()}; }
    std::string_view text() const { return m_bytes; }

    // Keeps the memory for reuse.
    void clear() { m_bytes.clear(); }
    // New bytes are zero.
    void resize(std::size_t size) { m_bytes.resize(size); }
    void reserve(std::size_t capacity) { m_bytes.reserve(capacity); }

private:
    std::string m_bytes;
};

}  // namespace tamselBase::util
