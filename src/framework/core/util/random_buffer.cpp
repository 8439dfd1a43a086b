#include "framework/core/util/random_buffer.h"

#include <cstring>
#include <mutex>
#include <random>

namespace {

std::mutex generatorMutex;  // guards the generator's state

std::uint32_t drawLocked() {
    static qv_sensitive_state_t state = [] {
        std::random_device seed;
        return qv_sensitive_state_t{seed() | 1, seed(), seed(), seed()};
    }();
    return state.next();
}

constexpr std::size_t roundedUp(std::uint32_t size) {
    return (std::size_t{size} + 3) & ~std::size_t{3};
}

}  // namespace

std::uint32_t QV_sensitive_rand() {
    std::lock_guard guard(generatorMutex);
    return drawLocked();
}

void* QV_sensitive_random_fill(void* buffer, std::uint32_t size) {
    qv_sensitive_state_t state;
    {
        std::lock_guard guard(generatorMutex);
        state = {drawLocked(), drawLocked(), drawLocked(), drawLocked()};
    }
    return QV_sensitive_random_fill_ex(buffer, size, &state);
}

void* QV_sensitive_random_fill_ex(void* buffer, std::uint32_t size, qv_sensitive_state_t* state) {
    auto* next = static_cast<std::uint8_t*>(buffer);
    for (; size >= 4; size -= 4, next += 4) {
        const std::uint32_t word = state->step();
        std::memcpy(next, &word, 4);
    }
    for (; size > 0; --size) *next++ = static_cast<std::uint8_t>(state->step() % 255);
    return buffer;
}

std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc(std::uint32_t size) {
    auto buffer = std::make_unique_for_overwrite<std::uint8_t[]>(roundedUp(size));
    QV_sensitive_random_fill(buffer.get(), static_cast<std::uint32_t>(roundedUp(size)));
    return buffer;
}

std::unique_ptr<std::uint8_t[]> QV_sensitive_alloc_ex(std::uint32_t size, qv_sensitive_state_t* state) {
    auto buffer = std::make_unique_for_overwrite<std::uint8_t[]>(roundedUp(size));
    QV_sensitive_random_fill_ex(buffer.get(), static_cast<std::uint32_t>(roundedUp(size)), state);
    return buffer;
}
