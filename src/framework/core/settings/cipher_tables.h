// The initial tables of the three ciphers. Programs that share encrypted data with the game, such as the
// archive writer and the local server, must use the same tables.
#pragma once

#include <array>
#include <cstdint>

namespace tamselBase::settings {

using ByteTable = std::array<std::uint8_t, 256>;

// Returns the inverse of a table, which must contain every byte value exactly once.
constexpr ByteTable inverseOf(const ByteTable& table) {
    ByteTable inverse{};
    for (int value = 0; value < 256; ++value) inverse[table[value]] = static_cast<std::uint8_t>(value);
    return inverse;
}

// Tables for the 16-byte block cipher: the powers of 3 in GF(256), and their logarithms. The S-box and the
// round constants are derived from them.
struct FieldTables {
    std::array<std::uint8_t, 255> power{};
    ByteTable logarithm{};
};

inline constexpr FieldTables kBlockField = [] {
    FieldTables field;
    unsigned value = 1;
    for (int exponent = 0; exponent < 255; ++exponent) {
        field.power[exponent] = static_cast<std::uint8_t>(value);
        field.logarithm[value] = static_cast<std::uint8_t>(exponent);
        value ^= value << 1;
        if (value & 0x100) value ^= 0x11B;
    }
    return field;
}();

inline constexpr ByteTable kBlockSubstitution = [] {
    ByteTable table{};
    for (int value = 0; value < 256; ++value) {
        const unsigned inverse = value ? kBlockField.power[(255 - kBlockField.logarithm[value]) % 255] : 0;
        const unsigned twice = inverse | inverse << 8;
        const unsigned mixed = inverse ^ twice >> 4 ^ twice >> 5 ^ twice >> 6 ^ twice >> 7;
        table[value] = static_cast<std::uint8_t>(mixed ^ 0x63);
    }
    return table;
}();

inline constexpr ByteTable kBlockSubstitutionInverse = inverseOf(kBlockSubstitution);

// The initial state of the 8-byte block cipher: 18 round keys and four S-boxes of 256 words, filled with the
// digits of pi.
struct SmallBlockTables {
    std::array<std::uint32_t, 18> roundKeys;
    std::array<std::array<std::uint32_t, 256>, 4> boxes;
};
extern const SmallBlockTables kSmallBlockTables;

// The initial permutation of the stream cipher, before a key is applied.
inline constexpr ByteTable kStreamPermutation = [] {
    ByteTable table{};
    for (int value = 0; value < 256; ++value) table[value] = static_cast<std::uint8_t>(value);
    return table;
}();

}  // namespace tamselBase::settings
