// The substitution table for scrambled database journals. Every other scrambled file has its own random
// table. Zero always maps to zero.
#pragma once

#include "framework/core/settings/cipher_tables.h"

inline constexpr tamselBase::settings::ByteTable HM40_INITIAL_VECTOR_P = [] {
    tamselBase::settings::ByteTable table{};
    for (unsigned value = 0; value < 256; ++value) table[value] = static_cast<std::uint8_t>(value * 167);
    return table;
}();
inline constexpr tamselBase::settings::ByteTable HM40_INITIAL_VECTOR_S =
    tamselBase::settings::inverseOf(HM40_INITIAL_VECTOR_P);
