#include "framework/core/database/qvf_header.h"

namespace {

constexpr std::size_t kSmallestBuffer = 64;

class PackedWriter {
public:
    explicit PackedWriter(void* out) : begin_(static_cast<std::uint8_t*>(out)), at_(begin_) {}

    template <class T>
    void put(const T& value) {
        for (std::size_t i = 0; i < sizeof(T); ++i) *at_++ = static_cast<std::uint8_t>(value >> 8 * i);
    }
    template <class T, std::size_t N>
    void put(const T (&values)[N]) {
        for (const T& value : values) put(value);
    }
    int written() const { return static_cast<int>(at_ - begin_); }

private:
    std::uint8_t* begin_;
    std::uint8_t* at_;
};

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
    if (size < kSmallestBuffer) return 0;
    PackedWriter writer(out);
    writer.put(header->magic);
    writer.put(header->marks);
    writer.put(header->padding);
    writer.put(header->halves);
    writer.put(header->words);
    writer.put(header->headerSize);
    writer.put(header->moreWords);
    writer.put(header->lastHalf);
    writer.put(header->lastWord);
    return writer.written();
}

std::uint32_t QVF_create_timestamp(const qvf_datetime_t* datetime) {
    const auto& t = *datetime;
    // The products and sums wrap; the divisions are signed.
    const auto word = [](std::int32_t value) { return static_cast<std::uint32_t>(value); };
    const auto monthDays = static_cast<std::int32_t>(306u * word(t.month)) / 10;
    const std::uint32_t days = 365u * word(t.year) + word(t.year / 4) - word(t.year / 100) +
                               word(t.year / 400) + word(monthDays) + word(t.day);
    const std::uint32_t seconds =
        days * 86400u + word(t.hour) * 3600u + word(t.minute) * 60u + word(t.second) + 1012458496u;
    return __builtin_bswap32(seconds);
}
