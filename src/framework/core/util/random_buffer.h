// Random numbers and random padding. Not cryptographically secure, so don't use this for keys.
#pragma once

#include <cstdint>
#include <memory>

// The state of a xorshift generator. At least one word must not be 0.
struct qv_sensitive_state_t {
    std::uint32_t x, y, z, w;

    // Advances the generator and returns an intermediate value. Buffers are filled with these values, not
    // with the results of `next`.
    std::uint32_t step() {
        const std::uint32_t mixed = x ^ x << 11;
        *this = {y, z, w, w ^ w >> 19 ^ mixed ^ mixed >> 8};
        return mixed;
    }
    // Advances the generator and returns the next random number.
    std::uint32_t next() {
        step();
        return w;
    }
};
// A fixed seed for reproducible random numbers.
inline constexpr qv_sensitive_state_t kFixedXorshiftSeed{123456789, 362436069, 521288629, 88675123};

// The functions without a `state` parameter use a process-wide generator. They are thread-safe.
std::uint32_t QV_sensitive_rand();
void* QV_sensitive_random_fill(void* buffer, std::uint32_t size);
// Uses and advances the caller's generator state. Equal states produce equal bytes.
void* QV_sensitive_random_fill_ex(void* buffer, std::uint32_t size, qv_sensitive_state_t* state);

// Return a new buffer filled with random bytes. The size is rounded up to a multiple of 4.
std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc(std::uint32_t size);
std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc_ex(std::uint32_t size, qv_sensitive_state_t* state);
