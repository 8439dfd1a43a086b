// Internal states of the three ciphers. Include this header only in the source files of the ciphers.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "framework/core/data/md159.h"

namespace tamselBase::Data::QV159 {

// Reads a big-endian word.
inline std::uint32_t load(const std::uint8_t* bytes) {
    return std::uint32_t{bytes[0]} << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
}

inline void store(std::uint8_t* bytes, std::uint32_t word) {
    for (int i = 0; i < 4; ++i) bytes[i] = static_cast<std::uint8_t>(word >> (24 - 8 * i));
}

struct Block16State {
    Block16State(const std::uint8_t* key, std::uint32_t keyLength, std::uint32_t rounds);

    // Encrypt or decrypt blocks with the CPU's cipher instructions. Return the number of bytes processed,
    // which may be 0. The caller has to process the rest with the lookup tables.
    std::uint32_t encryptWithHardware(const std::uint8_t* in, std::uint8_t* out, std::uint32_t count) const;
    std::uint32_t decryptWithHardware(const std::uint8_t* in, std::uint8_t* out, std::uint32_t count) const;

    std::uint32_t rounds;
    std::array<std::uint32_t, 4 * 15> encryptKeys;  // one word per column, first byte in the high bits
    std::array<std::uint32_t, 4 * 15> decryptKeys;  // in the order in which they are used
};

struct Block8State {
    Block8State(const std::uint8_t* key, std::uint32_t keyLength);

    std::array<std::uint32_t, 18> roundKeys;
    std::array<std::array<std::uint32_t, 256>, 4> boxes;
};

// The state of the stream cipher. The key stream restarts after every 255 bytes: the permutation is reset,
// except for its last entry. The sequence of last entries repeats after at most 256 restarts. It is cached,
// so that a seek doesn't have to generate the key stream up to the new position.
struct ByteStreamState {
    static constexpr std::uint32_t kBytesBetweenRestarts = 255;

    ByteStreamState(const std::uint8_t* key, std::uint32_t keyLength);

    // Calls `use` with each of the next `count` bytes of the key stream.
    template <class F>
    void run(std::uint64_t count, F&& use) {
        while (count) {
            if (i == kBytesBetweenRestarts) restart(permutation[255]);
            std::uint8_t* const entries = permutation.data();
            std::uint8_t first = i, second = j;
            const std::uint64_t untilRestart = kBytesBetweenRestarts - i;
            const std::uint64_t length = count < untilRestart ? count : untilRestart;
            for (std::uint64_t step = 0; step < length; ++step) {
                const std::uint8_t a = entries[++first];
                const std::uint8_t b = entries[second = static_cast<std::uint8_t>(second + a)];
                entries[first] = b;
                entries[second] = a;
                use(entries[static_cast<std::uint8_t>(a + b)]);
            }
            i = first;
            j = second;
            count -= length;
        }
    }
    void seek(std::uint64_t position);

    std::array<std::uint8_t, 256> permutation;
    std::uint8_t i = 0;
    std::uint8_t j = 0;
    std::array<std::uint8_t, 256> matrix;  // the initial permutation for the key

private:
    void restart(std::uint8_t lastEntry);
    std::uint8_t lastEntryAfter(std::uint64_t restarts);

    std::vector<std::uint8_t> lastEntries_;  // last entry of the permutation after 0, 1, 2 ... restarts
    std::size_t cycleStart_ = 0;             // index at which the cycle starts; valid if complete_ is true
    bool complete_ = false;
};

}  // namespace tamselBase::Data::QV159
