#include "framework/core/data/md159.h"

#include "framework/core/data/md159_states.h"

using namespace tamselBase::Data::QV159;

namespace {

std::uint32_t roundsFor(std::uint32_t keyLength) {
    switch (keyLength) {
        case 4:
            return 4;
        case 8:
            return 8;
        case 16:
            return 10;
        case 24:
            return 12;
        case 32:
            return 14;
        default:
            return 0;
    }
}

}  // namespace

void init_QV_MD159() {}

int QV_MD159_new(tagQV_MD159_CTX_T** context, const void* key, std::uint32_t keyLength, std::uint32_t kinds) {
    const std::uint32_t rounds = roundsFor(keyLength);
    if (!key || !rounds) return QV_MD159_KEY_LENGTH_INVALID;
    return QV_MD159_create_context(context, key, keyLength, kinds, rounds);
}

int QV_MD159_create_context(tagQV_MD159_CTX_T** context, const void* key, std::uint32_t keyLength,
                            std::uint32_t kinds, std::uint32_t rounds) {
    if (!key || !rounds || roundsFor(keyLength) != rounds) return QV_MD159_KEY_LENGTH_INVALID;
    const auto bytes = static_cast<const std::uint8_t*>(key);
    auto made = std::make_unique<tagQV_MD159_CTX_T>();
    made->kinds = QV_MD159_KIND_BLOCK16 | (kinds & (QV_MD159_KIND_BYTE_STREAM | QV_MD159_KIND_BLOCK8));
    made->block16 = std::make_shared<Block16State>(bytes, keyLength, rounds);
    if (kinds & QV_MD159_KIND_BYTE_STREAM)
        made->byteStream = std::make_shared<ByteStreamState>(bytes, keyLength);
    if (kinds & QV_MD159_KIND_BLOCK8) made->block8 = std::make_shared<Block8State>(bytes, keyLength);
    *context = made.release();
    return 0;
}

tagQV_MD159_CTX_T* QV_MD159_duplicate_context(const tagQV_MD159_CTX_T* context) {
    if (!context) return nullptr;
    auto copy = std::make_unique<tagQV_MD159_CTX_T>(*context);
    copy->reference = nullptr;
    if (copy->byteStream) copy->byteStream = std::make_shared<ByteStreamState>(*copy->byteStream);
    return copy.release();
}

tagQV_MD159_CTX_T* QV_MD159_create_reference(const tagQV_MD159_CTX_T* context, tagQV_MD159_CTX_T* record) {
    if (!context || !record) return nullptr;
    *record = *context;
    record->reference = context;
    return record;
}

void QV_MD159_delete(tagQV_MD159_CTX_T** context) {
    if (!context || !*context || (*context)->reference) return;
    delete *context;
    *context = nullptr;
}
