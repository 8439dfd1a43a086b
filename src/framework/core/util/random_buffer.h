// Random numbers and buffers full of them, for the enciphering code: envelopes fill their unused bytes with
// these. Not for keys.
#pragma once

#include <cstdint>
#include <memory>

// State of a xorshift generator of four words; not all of them may be 0.
struct qv_sensitive_state_t {
    std::uint32_t x, y, z, w;
};

// From the process's own generator; any thread.
std::uint32_t QV_sensitive_rand();
void* QV_sensitive_random_fill(void* buffer, std::uint32_t size);
// From the caller's state, which moves on: equal states give equal bytes.
void* QV_sensitive_random_fill_ex(void* buffer, std::uint32_t size, qv_sensitive_state_t* state);

// Filled buffers; the size is rounded up to a multiple of 4.
std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc(std::uint32_t size);
std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc_ex(std::uint32_t size, qv_sensitive_state_t* state);
