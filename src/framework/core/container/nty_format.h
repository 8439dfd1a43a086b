// The ".nty" container: a big-endian TIFF file in which every directory describes one member. Its reader and
// its writer share the numbers below.
//
//     header, 16 bytes
//     for each member: data, directory, sub-directory, values      each padded to a multiple of 16
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace tamselBase::Data {

inline constexpr std::uint16_t NTY_BYTE_ORDER = 0x4D4D;  // "MM"
inline constexpr std::uint16_t NTY_MAGIC = 42;
inline constexpr std::uint32_t NTY_HEADER_SIZE = 16;
inline constexpr std::size_t NTY_ENTRY_SIZE = 12;  // of a directory
inline constexpr std::size_t NTY_IDENTIFIER_LENGTH = 36;

enum tagNTY_DATA_TYPE : std::uint16_t {
    NTY_BYTE = 1,
    NTY_ASCII,
    NTY_SHORT,
    NTY_LONG,
    NTY_RATIONAL,
    NTY_SBYTE,
    NTY_UNDEFINED,
    NTY_SSHORT,
    NTY_SLONG,
    NTY_SRATIONAL,
    NTY_FLOAT,
    NTY_DOUBLE,
};

// Bytes of one value by type; 0 for a type that doesn't exist.
inline constexpr std::array<std::uint8_t, 13> NTY_DATA_SIZE_TABLE = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8};

enum tagNTY_TAGS : std::uint16_t {
    NTY_TAG_IMAGE_WIDTH = 256,
    NTY_TAG_IMAGE_LENGTH = 257,
    NTY_TAG_BITS_PER_SAMPLE = 258,
    NTY_TAG_COMPRESSION = 259,
    NTY_TAG_PHOTOMETRIC = 262,
    NTY_TAG_TITLE = 270,  // ASCII through NTY_A2E_TABLE, at least 4 characters
    NTY_TAG_DATA_OFFSET = 273,
    NTY_TAG_SAMPLES_PER_PIXEL = 277,
    NTY_TAG_ROWS_PER_STRIP = 278,
    NTY_TAG_STORED_SIZE = 279,
    NTY_TAG_X_RESOLUTION = 282,
    NTY_TAG_Y_RESOLUTION = 283,
    NTY_TAG_RESOLUTION_UNIT = 296,
    NTY_TAG_DATE_TIME = 306,
    NTY_TAG_CHECKSUMS = 529,  // RATIONAL, 2: stored data, plain content (0: none), creation time stamp, 0
    NTY_TAG_VALUES_OFFSET = 533,
    NTY_TAG_VALUES_SIZE = 534,
    NTY_TAG_SUB_DIRECTORY = 34665,
    NTY_TAG_PAD_COUNT = 34855,  // SHORT: bytes at the end of the stored data that enciphering added
    NTY_TAG_FLAGS = 34908,
    NTY_TAG_CIPHER_KIND = 34910,
    NTY_TAG_INFLATED_CHECKSUMS = 42034,  // RATIONAL, 2: 0, 0, inflated content (0: none), 0
    NTY_TAG_IDENTIFIER = 50735,          // ASCII, 36 characters; in the first member
};

// Values of NTY_TAG_FLAGS. A member without any can't stand in a burst index.
inline constexpr std::uint32_t NTY_FLAG_ENCIPHERED = 0x80000000;  // how, the cipher kind tells
inline constexpr std::uint32_t NTY_FLAG_PLAIN = 0x20000000;       // not enciphered
inline constexpr std::uint32_t NTY_FLAG_COMPRESSED = 0x40000000;  // zlib, before enciphering

// Bits of NTY_TAG_CIPHER_KIND, tested in this order.
inline constexpr std::uint32_t NTY_CIPHER_159 = 0x01;  // 16-byte blocks
inline constexpr std::uint32_t NTY_CIPHER_144 = 0x04;  // 8-byte blocks
inline constexpr std::uint32_t NTY_CIPHER_40S = 0x02;  // byte stream

}  // namespace tamselBase::Data
