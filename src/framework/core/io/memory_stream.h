// A growable stream in memory: bodies of replies, files that are put together before they are written.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/io/stream.h"

namespace tamselBase::IO {

class BinaryStream : public Stream {
public:
    BinaryStream() : Stream(CAN_READ | CAN_WRITE | CAN_SEEK) {}
    explicit BinaryStream(std::uint32_t capacity) : BinaryStream() { bytes_.reserve(capacity); }

    using Stream::read;
    using Stream::write;
    std::int64_t read(void* buffer, std::uint32_t size, std::uint32_t count) override;
    // Overwrites what is there and grows at the end; a gap after a far seek is filled with zeros.
    // -1, with nothing written, when the stream would pass 2 GiB.
    std::int64_t write(const void* buffer, std::uint32_t size, std::uint32_t count) override;
    // Writes the byte count times; gives the new position.
    virtual std::int64_t padding(unsigned char fill, std::uint32_t count);

    // Positions past the end are fine; one before the start gives -1 and no move.
    std::int64_t seek(std::int64_t offset, tagSEEK_ORIGIN origin) override;
    std::int64_t getPosition() override { return position_; }
    std::int64_t getLength() override { return static_cast<std::int64_t>(bytes_.size()); }

    // Frees the content.
    int close() override;

    // Valid until the next write.
    std::span<const std::uint8_t> bytes() const { return bytes_; }

private:
    // Room for that many bytes at the position; null when there can't be.
    std::uint8_t* makeRoom(std::uint64_t length);

    std::vector<std::uint8_t> bytes_;
    std::int64_t position_ = 0;
};

}  // namespace tamselBase::IO
