#include "framework/core/io/memory_stream.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace tamselBase::IO {

std::int64_t BinaryStream::read(void* buffer, std::uint32_t size, std::uint32_t count) {
    const std::int64_t available = getLength() - position_;
    const std::uint64_t wanted = std::uint64_t{size} * count;
    if (available <= 0 || wanted == 0) return 0;
    const auto length = static_cast<std::int64_t>(std::min<std::uint64_t>(wanted, available));
    std::memcpy(buffer, bytes_.data() + position_, length);
    position_ += length;
    return length;
}

std::uint8_t* BinaryStream::makeRoom(std::uint64_t length) {
    constexpr std::uint64_t kMaxSize = std::numeric_limits<std::int32_t>::max();
    const auto position = static_cast<std::uint64_t>(position_);
    if (position > kMaxSize || length > kMaxSize - position) return nullptr;
    if (position + length > bytes_.size()) bytes_.resize(position + length);
    return bytes_.data() + position;
}

std::int64_t BinaryStream::write(const void* buffer, std::uint32_t size, std::uint32_t count) {
    const std::uint64_t length = std::uint64_t{size} * count;
    if (length == 0) return 0;
    std::uint8_t* const room = makeRoom(length);
    if (!room) return -1;
    std::memcpy(room, buffer, length);
    position_ += static_cast<std::int64_t>(length);
    return static_cast<std::int64_t>(length);
}

std::int64_t BinaryStream::padding(unsigned char fill, std::uint32_t count) {
    if (count == 0) return position_;
    std::uint8_t* const room = makeRoom(count);
    if (!room) return -1;
    std::memset(room, fill, count);
    return position_ += count;
}

std::int64_t BinaryStream::seek(std::int64_t offset, tagSEEK_ORIGIN origin) {
    std::int64_t position;
    switch (origin) {
        case SEEK_ORIGIN_BEGIN:
            position = offset;
            break;
        case SEEK_ORIGIN_CURRENT:
            if (__builtin_add_overflow(position_, offset, &position)) return -1;
            break;
        case SEEK_ORIGIN_END:
            if (__builtin_sub_overflow(getLength(), offset, &position)) return -1;
            break;
        default:
            return -1;
    }
    if (position < 0) return -1;
    return position_ = position;
}

int BinaryStream::close() {
    bytes_ = {};
    position_ = 0;
    return 0;
}

}  // namespace tamselBase::IO
