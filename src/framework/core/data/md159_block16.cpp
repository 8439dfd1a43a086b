// The 16-byte block cipher. Lookup tables combine the substitution and the column mix of each round.
#include <bit>
#include <cstring>

#include "framework/core/data/md159_states.h"
#include "framework/core/settings/cipher_tables.h"

namespace tamselBase::Data::QV159 {
namespace {

using settings::kBlockField;
using settings::kBlockSubstitution;
using settings::kBlockSubstitutionInverse;
using MixTable = std::array<std::array<std::uint32_t, 256>, 4>;

constexpr std::uint32_t times(std::uint8_t a, std::uint8_t b) {
    return a && b ? kBlockField.power[(kBlockField.logarithm[a] + kBlockField.logarithm[b]) % 255] : 0;
}

// Builds a lookup table. Entry [row][value] is the contribution of a byte to its mixed column.
constexpr MixTable mixTable(const settings::ByteTable& substitution, std::array<std::uint8_t, 4> factors) {
    MixTable table{};
    for (int value = 0; value < 256; ++value) {
        const std::uint8_t byte = substitution[value];
        const std::uint32_t column = times(byte, factors[0]) << 24 | times(byte, factors[1]) << 16 |
                                     times(byte, factors[2]) << 8 | times(byte, factors[3]);
        for (int row = 0; row < 4; ++row) table[row][value] = std::rotr(column, 8 * row);
    }
    return table;
}

constexpr MixTable kEncryptMix = mixTable(kBlockSubstitution, {2, 1, 1, 3});
constexpr MixTable kDecryptMix = mixTable(kBlockSubstitutionInverse, {14, 9, 13, 11});

constexpr std::uint8_t byteOf(std::uint32_t word, int row) {
    return static_cast<std::uint8_t>(word >> (24 - 8 * row));
}

std::uint32_t substitute(std::uint32_t word) {
    std::uint32_t result = 0;
    for (int row = 0; row < 4; ++row) result = result << 8 | kBlockSubstitution[byteOf(word, row)];
    return result;
}

// Encrypts one block if `shift` is 1, or decrypts it if `shift` is 3. Row r is rotated by r * shift columns.
template <unsigned shift>
void process(const std::uint32_t* keys, std::uint32_t rounds, const MixTable& mix,
             const settings::ByteTable& substitution, const std::uint8_t* in, std::uint8_t* out) {
    std::uint32_t state[4], next[4];
    for (int column = 0; column < 4; ++column) state[column] = load(in + 4 * column) ^ *keys++;
    for (std::uint32_t round = 1; round < rounds; ++round) {
        for (unsigned column = 0; column < 4; ++column)
            next[column] = mix[0][byteOf(state[column], 0)] ^ mix[1][byteOf(state[(column + shift) % 4], 1)] ^
                           mix[2][byteOf(state[(column + 2) % 4], 2)] ^
                           mix[3][byteOf(state[(column + 3 * shift) % 4], 3)] ^ *keys++;
        std::memcpy(state, next, sizeof state);
    }
    for (unsigned column = 0; column < 4; ++column) {
        std::uint32_t word = 0;
        for (unsigned row = 0; row < 4; ++row)
            word = word << 8 | substitution[byteOf(state[(column + row * shift) % 4], static_cast<int>(row))];
        store(out + 4 * column, word ^ *keys++);
    }
}

}  // namespace

Block16State::Block16State(const std::uint8_t* key, std::uint32_t keyLength, std::uint32_t roundCount)
    : rounds(roundCount), encryptKeys{}, decryptKeys{} {
    const std::uint32_t keyWords = keyLength / 4;
    const std::uint32_t words = 4 * (rounds + 1);
    for (std::uint32_t i = 0; i < keyWords; ++i) encryptKeys[i] = load(key + 4 * i);
    std::uint8_t roundConstant = 1;
    for (std::uint32_t i = keyWords; i < words; ++i) {
        std::uint32_t previous = encryptKeys[i - 1];
        if (i % keyWords == 0) {
            previous = substitute(std::rotl(previous, 8)) ^ std::uint32_t{roundConstant} << 24;
            roundConstant = kBlockField.power[(kBlockField.logarithm[roundConstant] + 25) % 255];
        } else if (keyWords > 6 && i % keyWords == 4) {
            previous = substitute(previous);
        }
        encryptKeys[i] = encryptKeys[i - keyWords] ^ previous;
    }

    // Decryption mixes the columns before it adds the round key, so the inner round keys have to be mixed as
    // well.
    for (std::uint32_t i = 0; i < words; ++i) {
        const std::uint32_t round = i / 4;
        std::uint32_t word = encryptKeys[4 * (rounds - round) + i % 4];
        if (round && round < rounds) {
            std::uint32_t mixed = 0;
            for (int row = 0; row < 4; ++row)
                mixed ^= kDecryptMix[row][kBlockSubstitution[byteOf(word, row)]];
            word = mixed;
        }
        decryptKeys[i] = word;
    }
}

}  // namespace tamselBase::Data::QV159

using namespace tamselBase::Data::QV159;

void QV_MD159_encrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out) {
    QV_MD159_encrypt_ex(context, in, out, 16);
}

void QV_MD159_decrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out) {
    QV_MD159_decrypt_ex(context, in, out, 16);
}

int QV_MD159_encrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count) {
    if (!context || !context->block16 || count % 16) return -1;
    const Block16State& state = *context->block16;
    const auto source = static_cast<const std::uint8_t*>(in);
    const auto destination = static_cast<std::uint8_t*>(out);
    for (std::uint32_t at = state.encryptWithHardware(source, destination, count); at < count; at += 16)
        process<1>(state.encryptKeys.data(), state.rounds, kEncryptMix, kBlockSubstitution, source + at,
                   destination + at);
    return static_cast<int>(count / 16);
}

int QV_MD159_decrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count) {
    if (!context || !context->block16 || count % 16) return -1;
    const Block16State& state = *context->block16;
    const auto source = static_cast<const std::uint8_t*>(in);
    const auto destination = static_cast<std::uint8_t*>(out);
    for (std::uint32_t at = state.decryptWithHardware(source, destination, count); at < count; at += 16)
        process<3>(state.decryptKeys.data(), state.rounds, kDecryptMix, kBlockSubstitutionInverse,
                   source + at, destination + at);
    return static_cast<int>(count / 16);
}
