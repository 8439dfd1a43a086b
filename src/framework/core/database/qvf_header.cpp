#include "framework/core/database/qvf_header.h"

#include <string>

#include "framework/core/data/byte_order.h"

namespace {

constexpr std::size_t kMinBufferSize = 64;

template <class T>
void put(std::string& bytes, T value) {
    tamselBase::Data::appendNumber<std::endian::little>(bytes, value);
}

template <class T, std::size_t N>
void put(std::string& bytes, const T (&values)[N]) {
    for (const T value : values) put(bytes, value);
}

}  // namespace

int QVF_init_header(qvf_header_t* header) {
    *header = {
        .magic = {0x7F, 0x45, 0x4C, 0x46},
        .marks = {1, 1, 1, 8, 8},
        .padding = {},
        .halves = {2, 22},
        .words = {1, 0, 64, 0, 0},
        .headerSize = 64,
        .moreWords = {},
        .lastHalf = 0,
        .lastWord = 0,
    };
    return 1;
}

int QVF_create_binary(const qvf_header_t* header, void* out, std::size_t size) {
    if (size < kMinBufferSize) return 0;
    std::string bytes;
    put(bytes, header->magic);
    put(bytes, header->marks);
    put(bytes, header->padding);
    put(bytes, header->halves);
    put(bytes, header->words);
    put(bytes, header->headerSize);
    put(bytes, header->moreWords);
    put(bytes, header->lastHalf);
    put(bytes, header->lastWord);
    return static_cast<int>(bytes.copy(static_cast<char*>(out), size));
}

std::uint32_t QVF_create_timestamp(const qvf_datetime_t* datetime) {
    const auto& t = *datetime;
    // The products and sums may overflow, so calculate them with unsigned numbers. The divisions are signed.
    const auto word = [](std::int32_t value) { return static_cast<std::uint32_t>(value); };
    const auto monthDays = static_cast<std::int32_t>(306u * word(t.month)) / 10;
    const std::uint32_t days = 365u * word(t.year) + word(t.year / 4) - word(t.year / 100) +
                               word(t.year / 400) + word(monthDays) + word(t.day);
    const std::uint32_t seconds =
        days * 86400u + word(t.hour) * 3600u + word(t.minute) * 60u + word(t.second) + 1012458496u;
    return __builtin_bswap32(seconds);
}
