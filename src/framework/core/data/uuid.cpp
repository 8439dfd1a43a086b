#include "framework/core/data/uuid.h"

#include <sys/time.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <cstring>

namespace {

void replaceZero(qv_uuid_state_t& state) {
    if ((state.status[0] & 0x7FFFFFFFFFFFFFFF) || state.status[1]) return;
    state.status[0] = 'Q';
    state.status[1] = 'V';
}

void advance(qv_uuid_state_t& state) {
    std::uint64_t x = (state.status[0] & 0x7FFFFFFFFFFFFFFF) ^ state.status[1];
    x ^= x << 12;
    x ^= x >> 32;
    x ^= x << 32;
    x ^= x << 11;
    state.status[0] = state.status[1];
    state.status[1] = x;
    if (x & 1) {
        state.status[0] ^= static_cast<std::uint64_t>(std::int64_t{state.mat1});
        state.status[1] ^= static_cast<std::uint64_t>(std::int64_t{state.mat2}) << 32;
    }
}

std::uint64_t temper(const qv_uuid_state_t& state) {
    std::uint64_t y = state.status[0] + state.status[1];
    y ^= state.status[0] >> 8;
    return y & 1 ? y ^ state.tmat : y;
}

// Generates the same numbers as lrand48 seeded with the current time, but doesn't change the global state of
// lrand48.
class NativeGenerator {
public:
    NativeGenerator() {
        timeval now{};
        gettimeofday(&now, nullptr);
        const auto milliseconds =
            static_cast<std::uint64_t>(static_cast<double>(now.tv_sec) * 1000 + now.tv_usec * 0.001);
        words_[0] = 0x330E;
        words_[1] = static_cast<unsigned short>(milliseconds);
        words_[2] = static_cast<unsigned short>(milliseconds >> 16);
    }
    std::uint64_t next() { return static_cast<std::uint64_t>(nrand48(words_)); }

private:
    unsigned short words_[3];
};

}  // namespace

void QV_uuid_int_finalaize(qv_uuid_state_t* state) {
    std::lock_guard guard(state->lock);
    replaceZero(*state);
}

void QV_uuid_init(qv_uuid_state_t* state, std::uint64_t seed) {
    std::lock_guard guard(state->lock);
    const auto mat1 = static_cast<std::uint64_t>(std::int64_t{state->mat1});
    const auto mat2 = static_cast<std::uint64_t>(std::int64_t{state->mat2});
    state->status[0] = seed ^ mat1 << 32;
    state->status[1] = mat2 ^ state->tmat;
    for (unsigned i = 1; i < 8; ++i) {
        const std::uint64_t previous = state->status[(i - 1) & 1];
        state->status[i & 1] ^= i + 6364136223846793005u * (previous ^ previous >> 62);
    }
    replaceZero(*state);
    state->xorshift = kFixedXorshiftSeed;
}

void QV_uuid_seed(qv_uuid_state_t* state) {
    std::lock_guard guard(state->lock);
    advance(*state);
}

std::uint64_t QV_uuid_next(qv_uuid_state_t* state) {
    std::lock_guard guard(state->lock);
    return temper(*state);
}

std::uint64_t QV_uuid_gen_int64(qv_uuid_state_t* state) {
    std::lock_guard guard(state->lock);
    advance(*state);
    return temper(*state);
}

std::uint32_t QV_uuid_gen_int32(qv_uuid_state_t* state) {
    return static_cast<std::uint32_t>(QV_uuid_gen_int64(state));
}

double QV_uuid_gen_double(qv_uuid_state_t* state) {
    return static_cast<double>(QV_uuid_gen_int64(state)) * 0x1p-64;
}

std::uint32_t QV_uuid_gen_soviet32(qv_uuid_state_t* state) {
    std::lock_guard guard(state->lock);
    return state->xorshift.next();
}

int QV_uuid_gen_native32() {
    return static_cast<int>(NativeGenerator().next());
}

namespace tamselBase::Data {

QV_UUID* QV_UUID::self() {
    static QV_UUID* const m_spInstance = new QV_UUID;
    return m_spInstance;
}

void QV_UUID::seedInternal() {
    // Include the process ID and a counter, so that two seeds from the same millisecond differ.
    static std::atomic<std::uint64_t> seedings{static_cast<std::uint64_t>(getpid()) << 20};
    NativeGenerator native;
    const std::uint64_t high = native.next();
    native.next();
    const std::uint64_t low = native.next();
    seedInternal((high << 32 | low) ^ seedings++ << 20);
}

int QV_UUID::genI128(tagUUID128* out) {
    const std::uint64_t first = QV_uuid_gen_int64(self()->state());
    const std::uint64_t second = QV_uuid_gen_int64(self()->state());
    *out = {static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(first >> 32),
            static_cast<std::uint32_t>(second), static_cast<std::uint32_t>(second >> 32)};
    return 1;
}

char* QV_UUID::toGuidString(char* buffer, std::size_t size, const tagUUID128* id) {
    if (!buffer || size < 37) return nullptr;
    std::string text;
    uuid128ToString(text, id);
    for (const std::size_t hyphen : {8, 13, 18, 23}) text.insert(hyphen, 1, '-');
    std::memset(buffer, 0, size);
    std::memcpy(buffer, text.data(), text.size());
    return buffer;
}

const char* QV_UUID::uuid128ToString(std::string& out, const tagUUID128* id) {
    out.clear();
    for (const std::uint32_t word : {id->w1, id->w0, id->w3, id->w2})
        for (int shift = 28; shift >= 0; shift -= 4) out += "0123456789abcdef"[word >> shift & 15];
    return out.c_str();
}

}  // namespace tamselBase::Data
