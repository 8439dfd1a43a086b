// The stream cipher.
#include <algorithm>
#include <utility>

#include "framework/core/data/md159_states.h"
#include "framework/core/settings/cipher_tables.h"

namespace tamselBase::Data::QV159 {

ByteStreamState::ByteStreamState(const std::uint8_t* key, std::uint32_t keyLength)
    : permutation(settings::kStreamPermutation) {
    std::uint8_t other = 0;
    for (std::uint32_t k = 0; k < 256; ++k) {
        other = static_cast<std::uint8_t>(other + permutation[k] + key[k % keyLength]);
        std::swap(permutation[k], permutation[other]);
    }
    matrix = permutation;
    lastEntries_.push_back(matrix[255]);
}

void ByteStreamState::restart(std::uint8_t lastEntry) {
    permutation = matrix;
    permutation[255] = lastEntry;
    i = j = 0;
}

std::uint8_t ByteStreamState::lastEntryAfter(std::uint64_t restarts) {
    while (!complete_ && restarts >= lastEntries_.size()) {
        restart(lastEntries_.back());
        run(kBytesBetweenRestarts, [](std::uint8_t) {});
        const std::uint8_t entry = permutation[255];
        const auto seen = std::find(lastEntries_.begin(), lastEntries_.end(), entry);
        cycleStart_ = static_cast<std::size_t>(seen - lastEntries_.begin());
        complete_ = seen != lastEntries_.end();
        if (!complete_) lastEntries_.push_back(entry);
    }
    if (restarts < lastEntries_.size()) return lastEntries_[restarts];
    return lastEntries_[cycleStart_ + (restarts - cycleStart_) % (lastEntries_.size() - cycleStart_)];
}

void ByteStreamState::seek(std::uint64_t position) {
    restart(lastEntryAfter(position / kBytesBetweenRestarts));
    run(position % kBytesBetweenRestarts, [](std::uint8_t) {});
}

}  // namespace tamselBase::Data::QV159

using namespace tamselBase::Data::QV159;

int QV_MD40_init(tagQV_MD159_CTX_T* context, const void* key, std::uint32_t keyLength) {
    if (!context || !key || !keyLength) return -1;
    context->byteStream = std::make_shared<ByteStreamState>(static_cast<const std::uint8_t*>(key), keyLength);
    context->kinds |= QV_MD159_KIND_BYTE_STREAM;
    return 0;
}

void QV_MD40_reset(tagQV_MD159_CTX_T* context) {
    QV_MD40_seek(context, 0);
}

void QV_MD40_seek(tagQV_MD159_CTX_T* context, std::uint64_t position) {
    if (context && context->byteStream) context->byteStream->seek(position);
}

int QV_MD40_round_bytes(tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count) {
    if (!context || !context->byteStream) return -1;
    auto source = static_cast<const std::uint8_t*>(in);
    auto destination = static_cast<std::uint8_t*>(out);
    context->byteStream->run(count, [&](std::uint8_t key) { *destination++ = *source++ ^ key; });
    return 0;
}

int QV_MD40_round_bytes_ex(tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count) {
    QV_MD40_reset(context);
    return QV_MD40_round_bytes(context, in, out, count) ? -1 : static_cast<int>(count);
}

const std::uint8_t* QV_MD40_get_matrix(const tagQV_MD159_CTX_T* context) {
    return context && context->byteStream ? context->byteStream->matrix.data() : nullptr;
}
