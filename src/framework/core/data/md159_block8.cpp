// The 8-byte block cipher.
#include <algorithm>

#include "framework/core/data/md159_states.h"
#include "framework/core/settings/cipher_tables.h"

namespace tamselBase::Data::QV159 {
namespace {

struct Halves {
    std::uint32_t left, right;
};

std::uint32_t scramble(const Block8State& state, std::uint32_t half) {
    const auto& box = state.boxes;
    return ((box[0][half >> 24] + box[1][half >> 16 & 0xFF]) ^ box[2][half >> 8 & 0xFF]) +
           box[3][half & 0xFF];
}

Halves encipher(const Block8State& state, Halves block) {
    for (int round = 0; round < 16; round += 2) {
        block.left ^= state.roundKeys[round];
        block.right ^= scramble(state, block.left);
        block.right ^= state.roundKeys[round + 1];
        block.left ^= scramble(state, block.right);
    }
    return {block.right ^ state.roundKeys[17], block.left ^ state.roundKeys[16]};
}

Halves decipher(const Block8State& state, Halves block) {
    for (int round = 17; round > 1; round -= 2) {
        block.left ^= state.roundKeys[round];
        block.right ^= scramble(state, block.left);
        block.right ^= state.roundKeys[round - 1];
        block.left ^= scramble(state, block.right);
    }
    return {block.right ^ state.roundKeys[0], block.left ^ state.roundKeys[1]};
}

template <class F>
int eachBlock(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count, F&& cipher) {
    if (!context || !context->block8 || count % 8) return -1;
    const auto source = static_cast<const std::uint8_t*>(in);
    const auto destination = static_cast<std::uint8_t*>(out);
    for (std::uint32_t at = 0; at < count; at += 8) {
        const Halves block = cipher(*context->block8, {load(source + at), load(source + at + 4)});
        store(destination + at, block.left);
        store(destination + at + 4, block.right);
    }
    return static_cast<int>(count / 8);
}

}  // namespace

Block8State::Block8State(const std::uint8_t* key, std::uint32_t keyLength)
    : roundKeys(settings::kSmallBlockTables.roundKeys), boxes(settings::kSmallBlockTables.boxes) {
    std::uint32_t at = 0;
    for (std::uint32_t& roundKey : roundKeys) {
        std::uint32_t word = 0;
        for (int i = 0; i < 4; ++i, ++at) word = word << 8 | key[at % keyLength];
        roundKey ^= word;
    }
    Halves block{0, 0};
    const auto replace = [&](auto& words) {
        for (std::size_t i = 0; i < words.size(); i += 2) {
            block = encipher(*this, block);
            words[i] = block.left;
            words[i + 1] = block.right;
        }
    };
    replace(roundKeys);
    std::for_each(boxes.begin(), boxes.end(), replace);
}

}  // namespace tamselBase::Data::QV159

using namespace tamselBase::Data::QV159;

void QV_MD144_encrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out) {
    QV_MD144_encrypt_ex(context, in, out, 8);
}

void QV_MD144_decrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out) {
    QV_MD144_decrypt_ex(context, in, out, 8);
}

int QV_MD144_encrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count) {
    return eachBlock(context, in, out, count, encipher);
}

int QV_MD144_decrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count) {
    return eachBlock(context, in, out, count, decipher);
}
