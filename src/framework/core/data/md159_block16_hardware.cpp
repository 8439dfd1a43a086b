// Hardware acceleration for the 16-byte block cipher, more than ten times as fast as the lookup tables. CPUs
// without cipher instructions fall back to the tables.
#include "framework/core/data/md159_states.h"

#if defined(__x86_64__) && defined(__GNUC__)
#include <immintrin.h>

namespace tamselBase::Data::QV159 {
namespace {

template <bool encrypting>
__attribute__((target("aes,ssse3"))) std::uint32_t process(const std::uint32_t* keyWords,
                                                           std::uint32_t rounds, const std::uint8_t* in,
                                                           std::uint8_t* out, std::uint32_t count) {
    const __m128i firstByteHighest = _mm_set_epi8(12, 13, 14, 15, 8, 9, 10, 11, 4, 5, 6, 7, 0, 1, 2, 3);
    __m128i keys[15];
    for (std::uint32_t round = 0; round <= rounds; ++round)
        keys[round] = _mm_shuffle_epi8(
            _mm_loadu_si128(reinterpret_cast<const __m128i*>(keyWords + 4 * round)), firstByteHighest);
    std::uint32_t at = 0;
    for (; count - at >= 64; at += 64) {
        const auto source = reinterpret_cast<const __m128i*>(in + at);
        const auto destination = reinterpret_cast<__m128i*>(out + at);
        __m128i blocks[4];
        for (int i = 0; i < 4; ++i) blocks[i] = _mm_xor_si128(_mm_loadu_si128(source + i), keys[0]);
        for (std::uint32_t round = 1; round < rounds; ++round)
            for (__m128i& block : blocks)
                block =
                    encrypting ? _mm_aesenc_si128(block, keys[round]) : _mm_aesdec_si128(block, keys[round]);
        for (int i = 0; i < 4; ++i)
            _mm_storeu_si128(destination + i, encrypting ? _mm_aesenclast_si128(blocks[i], keys[rounds])
                                                         : _mm_aesdeclast_si128(blocks[i], keys[rounds]));
    }
    return at;
}

const bool kHasInstructions = __builtin_cpu_supports("aes") && __builtin_cpu_supports("ssse3");

}  // namespace

std::uint32_t Block16State::encryptWithHardware(const std::uint8_t* in, std::uint8_t* out,
                                                std::uint32_t count) const {
    return kHasInstructions ? process<true>(encryptKeys.data(), rounds, in, out, count) : 0;
}

std::uint32_t Block16State::decryptWithHardware(const std::uint8_t* in, std::uint8_t* out,
                                                std::uint32_t count) const {
    return kHasInstructions ? process<false>(decryptKeys.data(), rounds, in, out, count) : 0;
}

}  // namespace tamselBase::Data::QV159

#else

namespace tamselBase::Data::QV159 {

std::uint32_t Block16State::encryptWithHardware(const std::uint8_t*, std::uint8_t*, std::uint32_t) const {
    return 0;
}

std::uint32_t Block16State::decryptWithHardware(const std::uint8_t*, std::uint8_t*, std::uint32_t) const {
    return 0;
}

}  // namespace tamselBase::Data::QV159

#endif
