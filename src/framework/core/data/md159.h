// The framework's three ciphers behind one key context: a 16-byte block cipher (QV_MD159_), an 8-byte block
// cipher (QV_MD144_) and a byte-stream cipher (QV_MD40_). Envelopes, containers, database files and
// enciphered texts use them. The formats above notice a wrong key by their checksums, the ciphers don't.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace tamselBase::Data::QV159 {
struct Block16State;
struct Block8State;
struct ByteStreamState;
}  // namespace tamselBase::Data::QV159

// What a key context can do; the 16-byte block cipher is always there.
inline constexpr std::uint32_t QV_MD159_KIND_BLOCK16 = 0x80000000;
inline constexpr std::uint32_t QV_MD159_KIND_BYTE_STREAM = 0x40000000;
inline constexpr std::uint32_t QV_MD159_KIND_BLOCK8 = 0x20000000;
inline constexpr std::uint32_t QV_MD159_KINDS_ALL = 0xE0000000;

// The key has a length that no cipher takes.
inline constexpr int QV_MD159_KEY_LENGTH_INVALID = static_cast<int>(0x80000004u);

// Both block states never change once keyed: any number of threads may encipher with one context. The
// byte-stream state moves with every byte, so each of its users needs a context of its own.
struct tagQV_MD159_CTX_T {
    const tagQV_MD159_CTX_T* reference = nullptr;  // whose states this record shares; null: it has its own
    std::uint32_t kinds = 0;
    std::shared_ptr<const tamselBase::Data::QV159::Block16State> block16;
    std::shared_ptr<tamselBase::Data::QV159::ByteStreamState> byteStream;  // null without its kind
    std::shared_ptr<const tamselBase::Data::QV159::Block8State> block8;    // null without its kind
};

void init_QV_MD159();

// Keys have 4, 8, 16, 24 or 32 bytes. 0 with the context in *context, or a failure code.
int QV_MD159_new(tagQV_MD159_CTX_T** context, const void* key, std::uint32_t keyLength, std::uint32_t kinds);
int QV_MD159_create_context(tagQV_MD159_CTX_T** context, const void* key, std::uint32_t keyLength,
                            std::uint32_t kinds, std::uint32_t rounds);
// A copy with a byte stream of its own, at the place where the original's stands. Null for null.
tagQV_MD159_CTX_T* QV_MD159_duplicate_context(const tagQV_MD159_CTX_T* context);
// Fills the caller's record; QV_MD159_delete leaves it alone.
tagQV_MD159_CTX_T* QV_MD159_create_reference(const tagQV_MD159_CTX_T* context, tagQV_MD159_CTX_T* record);
void QV_MD159_delete(tagQV_MD159_CTX_T** context);

// Blocks are enciphered each on its own. The _ex functions take a length in bytes and give the number of
// blocks, or -1 when the length is not a whole number of blocks or the context lacks the cipher. `in` and
// `out` may be the same.
void QV_MD159_encrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out);
void QV_MD159_decrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out);
int QV_MD159_encrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count);
int QV_MD159_decrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count);

void QV_MD144_encrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out);
void QV_MD144_decrypt(const tagQV_MD159_CTX_T* context, const void* in, void* out);
int QV_MD144_encrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count);
int QV_MD144_decrypt_ex(const tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count);

// The byte stream is its own inverse. It goes on across calls of round_bytes; round_bytes_ex starts it
// afresh. 0 and the count on success, -1 when the context lacks the cipher.
int QV_MD40_init(tagQV_MD159_CTX_T* context, const void* key, std::uint32_t keyLength);
void QV_MD40_reset(tagQV_MD159_CTX_T* context);
// The next byte is enciphered as the one at this position of a stream that began at 0, however far that is.
void QV_MD40_seek(tagQV_MD159_CTX_T* context, std::uint64_t position);
int QV_MD40_round_bytes(tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count);
int QV_MD40_round_bytes_ex(tagQV_MD159_CTX_T* context, const void* in, void* out, std::uint32_t count);
// The permutation as it stood after keying: 256 bytes, or null.
const std::uint8_t* QV_MD40_get_matrix(const tagQV_MD159_CTX_T* context);

namespace tamselBase::Data::QV159 {

// Holds a key for the framework's classes and deletes its context. Null context: no key, or one that could
// not be made.
class TamselKey {
public:
    TamselKey() = default;
    explicit TamselKey(tagQV_MD159_CTX_T* owned) : context(owned) {}
    TamselKey(const void* key, std::uint32_t keyLength, std::uint32_t kinds = QV_MD159_KINDS_ALL) {
        QV_MD159_new(&context, key, keyLength, kinds);
    }
    virtual ~TamselKey() { QV_MD159_delete(&context); }
    TamselKey(const TamselKey&) = delete;
    TamselKey& operator=(const TamselKey&) = delete;

    std::unique_ptr<TamselKey> duplicate() const {
        return std::make_unique<TamselKey>(QV_MD159_duplicate_context(context));
    }

    tagQV_MD159_CTX_T* context = nullptr;
};

}  // namespace tamselBase::Data::QV159
