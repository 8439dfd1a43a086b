// The built-in byte substitution of scrambled database files, used where drawing one at random is not
// possible or not wanted. A zero byte stays zero.
#pragma once

#include "framework/core/settings/cipher_tables.h"

inline constexpr tamselBase::settings::ByteTable HM40_INITIAL_VECTOR_P = [] {
    tamselBase::settings::ByteTable table{};
    for (unsigned value = 0; value < 256; ++value) table[value] = static_cast<std::uint8_t>(value * 167);
    return table;
}();
inline constexpr tamselBase::settings::ByteTable HM40_INITIAL_VECTOR_S =
    tamselBase::settings::inverseOf(HM40_INITIAL_VECTOR_P);
