// CRC-32, CRC-16 and Adler-32. Each goes on from a previous value, so data can come in pieces. Containers,
// envelopes, split files, downloads and the disk cache check themselves with these.
#pragma once

#include <cstddef>
#include <cstdint>

namespace tamselBase::IO {
class Stream;
}

using QV_CHECKSUM_FUNCTION = std::uint32_t (*)(std::uint32_t value, const void* data, std::size_t length);

std::uint32_t QV_crc32(std::uint32_t crc, const void* data, std::size_t length);
std::uint32_t QV_crc16(std::uint32_t crc, const void* data, std::size_t length);

// The framework's own formats start from 0, not from the usual 1. Null data gives 0.
std::uint32_t QV_adler32(std::uint32_t adler, const void* data, std::size_t length);

// From the stream's position to its end. Without a function: CRC-32. 0 for a null stream, and for a file
// that can't be opened.
std::uint32_t QV_crc_from_stream(tamselBase::IO::Stream* stream, QV_CHECKSUM_FUNCTION function);
std::uint32_t QV_crc_from_file(const char* path, QV_CHECKSUM_FUNCTION function);

// Fill an array of 256 entries.
void QV_crc32_create_table(std::uint32_t* table);
void QV_crc16_create_table(std::uint32_t* table);
