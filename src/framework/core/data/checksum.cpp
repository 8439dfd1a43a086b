#include "framework/core/data/checksum.h"

#include <zlib.h>

#include <array>
#include <cstring>

#include "framework/core/io/file_stream.h"
#include "framework/core/io/stream.h"

using namespace tamselBase::IO;

namespace {

using Table = std::array<std::uint32_t, 256>;

constexpr Table tableOf(std::uint32_t reflectedPolynomial) {
    Table table{};
    for (std::uint32_t byte = 0; byte < 256; ++byte) {
        std::uint32_t value = byte;
        for (int bit = 0; bit < 8; ++bit) value = value & 1 ? value >> 1 ^ reflectedPolynomial : value >> 1;
        table[byte] = value;
    }
    return table;
}

constexpr Table kCrc32Table = tableOf(0xEDB88320);
constexpr Table kCrc16Table = tableOf(0x8408);

}  // namespace

std::uint32_t QV_crc32(std::uint32_t crc, const void* data, std::size_t length) {
    if (!data) return crc;  // zlib would return its initial value instead of `crc`
    return static_cast<std::uint32_t>(crc32_z(crc, static_cast<const Bytef*>(data), length));
}

std::uint32_t QV_crc16(std::uint32_t crc, const void* data, std::size_t length) {
    const auto bytes = static_cast<const std::uint8_t*>(data);
    for (std::size_t at = 0; at < length; ++at) crc = kCrc16Table[(crc ^ bytes[at]) & 0xFF] ^ crc >> 8;
    return crc;
}

std::uint32_t QV_adler32(std::uint32_t adler, const void* data, std::size_t length) {
    return data ? static_cast<std::uint32_t>(adler32_z(adler, static_cast<const Bytef*>(data), length)) : 0;
}

std::uint32_t QV_crc_from_stream(Stream* stream, QV_CHECKSUM_FUNCTION function) {
    if (!stream) return 0;
    if (!function) function = QV_crc32;
    std::uint32_t value = 0;
    std::array<std::uint8_t, 8192> block;
    for (std::int64_t got; (got = stream->read(block.data(), block.size())) > 0;)
        value = function(value, block.data(), static_cast<std::size_t>(got));
    return value;
}

std::uint32_t QV_crc_from_file(const char* path, QV_CHECKSUM_FUNCTION function) {
    if (!path) return 0;
    const StreamPointer file(File::open(path, FILE_MODE_READ));
    return QV_crc_from_stream(file.get(), function);
}

void QV_crc32_create_table(std::uint32_t* table) {
    std::memcpy(table, kCrc32Table.data(), sizeof kCrc32Table);
}
void QV_crc16_create_table(std::uint32_t* table) {
    std::memcpy(table, kCrc16Table.data(), sizeof kCrc16Table);
}
