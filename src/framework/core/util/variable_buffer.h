// A growable byte buffer. The content is always followed by a zero byte, which isn't included in the size.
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
    explicit VariableBuffer(std::size_t capacity) { bytes_.reserve(capacity); }

    // Append bytes and return the new size. The source may be part of this buffer.
    std::size_t append(const void* data, std::size_t length) {
        if (length) bytes_.append(static_cast<const char*>(data), length);
        return bytes_.size();
    }
    std::size_t append(char c) {
        bytes_.push_back(c);
        return bytes_.size();
    }

    // Never returns null, even if the buffer is empty.
    std::uint8_t* data() { return reinterpret_cast<std::uint8_t*>(bytes_.data()); }
    const std::uint8_t* data() const { return reinterpret_cast<const std::uint8_t*>(bytes_.data()); }
    std::size_t size() const { return bytes_.size(); }
    bool empty() const { return bytes_.empty(); }
    std::span<const std::uint8_t> bytes() const { return {data(), size()}; }
    std::string_view text() const { return bytes_; }

    // Removes the content but keeps the capacity.
    void clear() { bytes_.clear(); }
    // Any added bytes are set to zero.
    void resize(std::size_t size) { bytes_.resize(size); }
    void reserve(std::size_t capacity) { bytes_.reserve(capacity); }

private:
    std::string bytes_;
};

}  // namespace tamselBase::util
