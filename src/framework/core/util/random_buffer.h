// Random numbers and buffers full of them, for the enciphering code: envelopes fill their unused bytes with
// these. Not for keys.
#pragma once

#include <cstdint>
#include <memory>

// State of a xorshift generator of four words; not all of them may be 0.
struct qv_sensitive_state_t {
    std::uint32_t x, y, z, w;

    // Moves on, and gives the word that it mixed into the state. Buffers are filled with these.
    std::uint32_t step() {
        const std::uint32_t mixed = x ^ x << 11;
        *this = {y, z, w, w ^ w >> 19 ^ mixed ^ mixed >> 8};
        return mixed;
    }
    // Moves on, and gives the generator's next number.
    std::uint32_t next() {
        step();
        return w;
    }
};
// Where a generator starts that gives the same numbers in every run.
inline constexpr qv_sensitive_state_t kFixedXorshiftSeed{123456789, 362436069, 521288629, 88675123};

// From the process's own generator; any thread.
std::uint32_t QV_sensitive_rand();
void* QV_sensitive_random_fill(void* buffer, std::uint32_t size);
// From the caller's state, which moves on: equal states give equal bytes.
void* QV_sensitive_random_fill_ex(void* buffer, std::uint32_t size, qv_sensitive_state_t* state);

// Filled buffers; the size is rounded up to a multiple of 4.
std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc(std::uint32_t size);
std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc_ex(std::uint32_t size, qv_sensitive_state_t* state);
