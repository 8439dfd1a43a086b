// Functions that create the headers and timestamps of QVF files.
// Part of the library, but not used by this game.
#pragma once

#include <cstddef>
#include <cstdint>

struct qvf_header_t {
    std::uint8_t magic[4];
    std::uint8_t marks[5];
    std::uint8_t padding[7];
    std::uint16_t halves[2];
    std::uint32_t words[5];
    std::uint16_t headerSize;
    std::uint32_t moreWords[2];
    std::uint16_t lastHalf;
    std::uint64_t lastWord;
};

struct qvf_datetime_t {
    std::int32_t unread[6];
    std::int32_t second, minute, hour, day, month, year;
};

int QVF_init_header(qvf_header_t* header);
// Writes the header fields in little-endian order, without padding. Returns the number of bytes written, or 0
// if the buffer has fewer than 64 bytes.
int QVF_create_binary(const qvf_header_t* header, void* out, std::size_t size);
std::uint32_t QVF_create_timestamp(const qvf_datetime_t* datetime);
