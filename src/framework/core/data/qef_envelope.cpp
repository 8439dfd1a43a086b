#include "framework/core/data/qef_envelope.h"

#include <cstring>
#include <memory>
#include <string>

#include "framework/core/data/byte_order.h"
#include "framework/core/data/checksum.h"

namespace {

constexpr std::uint16_t kHeadMagic = 0x8B1F;
constexpr std::uint8_t kHeadMethod = 8;
constexpr std::uint32_t kHeadTimeStamp = 0x7FFF8170;
constexpr std::uint8_t kHeadExtraFlags = 4;
constexpr std::uint16_t kCurrentVersion = 1;
constexpr std::uint16_t kFlagsMark = 0x8000;
constexpr std::uint32_t kReservedMark = 0x80000000;
constexpr std::uint32_t kContentOffset = QEF_HEAD_SIZE + QEF_INNER_HEADER_SIZE;

constexpr std::uint64_t roundedUp(std::uint64_t length) {
    return (length + 15) / 16 * 16;
}

template <class... Numbers>
void put(std::uint8_t* at, Numbers... numbers) {
    std::string bytes;
    (tamselBase::Data::appendNumber<std::endian::little>(bytes, numbers), ...);
    std::memcpy(at, bytes.data(), bytes.size());
}

void setDefaults(QEF_STREAM_T* envelope) {
    envelope->magic = kHeadMagic;
    envelope->method = kHeadMethod;
    envelope->headFlags = 0;
    envelope->timeStamp = kHeadTimeStamp;
    envelope->extraFlags = kHeadExtraFlags;
    envelope->systemByte = 0;
    envelope->version = kCurrentVersion;
    envelope->flags = kFlagsMark;
    envelope->reserved = kReservedMark;
    envelope->checksum = 0;
    envelope->length = 0;
}

}  // namespace

int QEF_new(QEF_STREAM_T** envelope, const tagQV_MD159_CTX_T* key) {
    auto made = std::make_unique<QEF_STREAM_T>();
    setDefaults(made.get());
    made->key = QV_MD159_duplicate_context(key);
    made->generator = kFixedXorshiftSeed;
    made->getLength = QEF_int_getLength;
    made->getData = QEF_int_getData;
    made->encode = QEF_int_encode;
    made->decode = QEF_int_decode;
    made->encipher = QV_MD144_encrypt_ex;
    made->decipher = QV_MD144_decrypt_ex;
    *envelope = made.release();
    return QEF_RESULT_OK;
}

void QEF_delete(QEF_STREAM_T** envelope) {
    if (!envelope || !*envelope) return;
    QV_MD159_delete(&(*envelope)->key);
    delete *envelope;
    *envelope = nullptr;
}

void QEF_init_header(QEF_STREAM_T* envelope) {
    setDefaults(envelope);
    envelope->systemByte = envelope->generator.next() & 0xFE;
}

int QEF_int_encode(QEF_STREAM_T* envelope, const void* data, std::uint32_t length) {
    QEF_init_header(envelope);
    envelope->output.clear();
    if (!data && length) return QEF_RESULT_FAILED;
    const std::uint64_t padded = roundedUp(length);
    if (kContentOffset + padded > INT32_MAX) return QEF_ERROR_ALLOC_FAILED;  // too large for getLength
    const auto contentLength = static_cast<std::uint32_t>(padded);
    envelope->length = length;
    envelope->checksum = QV_adler32(0, data, length);

    const auto plain = QV_sensitive_alloc_ex(QEF_INNER_HEADER_SIZE + contentLength, &envelope->generator);
    put(plain.get(), envelope->version, envelope->flags, envelope->reserved, envelope->checksum,
        envelope->length);
    if (length) std::memcpy(plain.get() + QEF_INNER_HEADER_SIZE, data, length);

    envelope->output.resize(kContentOffset + contentLength);
    std::uint8_t* const out = envelope->output.data();
    QV_sensitive_random_fill_ex(out, kContentOffset + contentLength, &envelope->generator);
    put(out, envelope->magic, envelope->method, envelope->headFlags, envelope->timeStamp,
        envelope->extraFlags, envelope->systemByte);
    if (envelope->encipher(envelope->key, plain.get(), out + QEF_HEAD_SIZE, QEF_INNER_HEADER_SIZE) < 0 ||
        envelope->encipher(envelope->key, plain.get() + QEF_INNER_HEADER_SIZE, out + kContentOffset,
                           contentLength) < 0) {
        envelope->output.clear();
        return QEF_ERROR_ENCODE_FAILED;
    }
    return QEF_RESULT_OK;
}

int QEF_int_decode(QEF_STREAM_T* envelope, const void* data, std::uint32_t length) {
    QEF_init_header(envelope);
    if (!data || length < kContentOffset || (length - kContentOffset) % 16)
        return QEF_ERROR_INVALID_DATA_LENGTH;
    envelope->output.clear();
    const auto bytes = static_cast<const std::uint8_t*>(data);
    const std::uint32_t contentLength = length - kContentOffset;

    std::uint8_t header[QEF_INNER_HEADER_SIZE];
    if (envelope->decipher(envelope->key, bytes + QEF_HEAD_SIZE, header, sizeof header) < 0)
        return QEF_ERROR_DECODE_FAILED;
    tamselBase::Data::LittleEndianReader reader(header);
    envelope->version = reader.take<std::uint16_t>();
    envelope->flags = reader.take<std::uint16_t>();
    envelope->reserved = reader.take<std::uint32_t>();
    envelope->checksum = reader.take<std::uint32_t>();
    envelope->length = reader.take<std::uint32_t>();
    if (envelope->version != kCurrentVersion) return QEF_ERROR_VERSION_INVALID;
    if (!(envelope->flags & kFlagsMark) || !(envelope->reserved & kReservedMark))
        return QEF_ERROR_INVALID_HEADER;
    if (contentLength < envelope->length) return QEF_ERROR_LENGTH_TOO_LARGE;
    if (roundedUp(envelope->length) != contentLength) return QEF_ERROR_LENGTH_MISMATCH;

    // Decrypt directly into the output, which is cleared again if the checksum is wrong.
    auto& output = envelope->output;
    output.resize(contentLength);
    int result = QEF_RESULT_OK;
    if (envelope->decipher(envelope->key, bytes + kContentOffset, output.data(), contentLength) < 0)
        result = QEF_ERROR_DECODE_FAILED;
    else if (QV_adler32(0, output.data(), envelope->length) != envelope->checksum)
        result = QEF_ERROR_CHECKSUM_INCORRECT;
    output.resize(result == QEF_RESULT_OK ? envelope->length : 0);
    return result;
}

int QEF_int_getLength(const QEF_STREAM_T* envelope) {
    return static_cast<int>(envelope->output.size());
}

const std::uint8_t* QEF_int_getData(const QEF_STREAM_T* envelope) {
    return envelope->output.data();
}

int QEF_encrypt_plane(const tagQV_MD159_CTX_T* key, const void* in, void* out, std::uint32_t length) {
    if (length) std::memmove(out, in, length);
    return 0;
}

const char* QEF_result_to_string(int code) {
    switch (code) {
        case QEF_RESULT_OK:
            return "QEF_RESULT_OK";
        case QEF_RESULT_FAILED:
            return "QEF_RESULT_FAILED";
        case QEF_ERROR_ALLOC_FAILED:
            return "QEF_ERROR_ALLOC_FAILED";
        case QEF_ERROR_ENCODE_FAILED:
            return "QEF_ERROR_ENCODE_FAILED";
        case QEF_ERROR_DECODE_FAILED:
            return "QEF_ERROR_DECODE_FAILED";
        case QEF_ERROR_INVALID_DATA_LENGTH:
            return "QEF_ERROR_INVALID_DATA_LENGTH";
        case QEF_ERROR_CHECKSUM_INCORRECT:
            return "QEF_ERROR_CHECKSUM_INCORRECT";
        case QEF_ERROR_VERSION_INVALID:
            return "QEF_ERROR_VERSION_INVALID";
        default:
            return "QEF_ERROR_INVALID_HEADER";
    }
}
