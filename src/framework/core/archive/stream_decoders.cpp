#include "framework/core/archive/stream_decoders.h"

#include <algorithm>
#include <cstring>

#include "framework/core/container/nty_format.h"

namespace tamselBase::Data::QV159 {

namespace {

// Deciphered while they are still in the processor's cache.
constexpr std::uint32_t longestRun = 16 * 1024;

std::unique_ptr<TamselKey> copyOf(const TamselKey* key) {
    return key && key->context ? key->duplicate() : nullptr;
}

}  // namespace

MemberCipher cipherOfMember(std::uint32_t flags, std::uint32_t kind) {
    if (flags & NTY_FLAG_PLAIN) return MemberCipher::plain;
    if (kind & NTY_CIPHER_159) return MemberCipher::kind159;
    if (kind & NTY_CIPHER_144) return MemberCipher::kind144;
    if (kind & NTY_CIPHER_40S) return MemberCipher::kind40S;
    return MemberCipher::unsupported;
}

std::int64_t readFully(IO::Stream& stream, void* buffer, std::uint32_t length) {
    std::uint32_t done = 0;
    while (done < length) {
        const std::int64_t got = stream.read(static_cast<char*>(buffer) + done, length - done);
        if (got < 0 && !done) return -1;
        if (got <= 0) break;
        done += static_cast<std::uint32_t>(got);
    }
    return done;
}

std::unique_ptr<StreamDecoder> StreamDecoder::create(MemberCipher cipher, IO::Stream& stored,
                                                     const TamselKey* key) {
    switch (cipher) {
        case MemberCipher::plain:
            return std::make_unique<StreamDecoderPlane>(stored);
        case MemberCipher::kind159:
            return std::make_unique<StreamDecoder159>(stored, key);
        case MemberCipher::kind144:
            return std::make_unique<StreamDecoder144>(stored, key);
        case MemberCipher::kind40S:
            return std::make_unique<StreamDecoder40S>(stored, key);
        case MemberCipher::unsupported:
            break;
    }
    return nullptr;
}

void StreamDecoderPlane::seek(std::int64_t offset) {
    m_stored.seek(offset, IO::SEEK_ORIGIN_BEGIN);
}

std::int64_t StreamDecoderPlane::decode(void* out, std::uint32_t count) {
    return readFully(m_stored, out, count);
}

StreamDecoder40S::StreamDecoder40S(IO::Stream& stored, const TamselKey* key)
    : m_stored(stored), m_key(copyOf(key)) {
    // The copied key stands wherever its last user left it.
    if (m_key) QV_MD40_seek(m_key->context, 0);
}

void StreamDecoder40S::seek(std::int64_t offset) {
    m_stored.seek(offset, IO::SEEK_ORIGIN_BEGIN);
    if (m_key) QV_MD40_seek(m_key->context, static_cast<std::uint64_t>(offset));
}

std::int64_t StreamDecoder40S::decode(void* out, std::uint32_t count) {
    auto* const bytes = static_cast<unsigned char*>(out);
    std::uint32_t done = 0;
    while (done < count) {
        const std::int64_t got = readFully(m_stored, bytes + done, std::min(count - done, longestRun));
        if (got < 0 && !done) return -1;
        if (got <= 0) break;
        const auto run = static_cast<std::uint32_t>(got);
        if (m_key && QV_MD40_round_bytes(m_key->context, bytes + done, bytes + done, run) < 0) return -1;
        done += run;
    }
    return done;
}

AbstractStreamDecoder::AbstractStreamDecoder(IO::Stream& stored, const TamselKey* key)
    : m_stored(stored), m_key(copyOf(key)) {}

void AbstractStreamDecoder::seek(std::int64_t offset) {
    m_pieceLength = m_served = 0;
    m_pendingSkip = static_cast<std::uint32_t>(offset % PIECE);
    m_stored.seek(offset - m_pendingSkip, IO::SEEK_ORIGIN_BEGIN);
}

bool AbstractStreamDecoder::decipher(unsigned char* bytes, std::uint32_t count) {
    return !m_key || count == 0 || sinatraCall(*m_key, bytes, bytes, count) >= 1;
}

std::uint32_t AbstractStreamDecoder::takeFromPiece(unsigned char* out, std::uint32_t wanted) {
    if (m_served == m_pieceLength) {
        m_pieceLength = m_served = 0;
        const std::int64_t got = readFully(m_stored, m_piece.data(), PIECE);
        if (got <= 0 || !decipher(m_piece.data(), static_cast<std::uint32_t>(got))) return 0;
        m_pieceLength = static_cast<std::uint32_t>(got);
        m_served = std::min(m_pendingSkip, m_pieceLength);
        m_pendingSkip = 0;
    }
    const std::uint32_t taken = std::min(wanted, m_pieceLength - m_served);
    memcpy(out, m_piece.data() + m_served, taken);
    m_served += taken;
    return taken;
}

std::int64_t AbstractStreamDecoder::decode(void* out, std::uint32_t count) {
    auto* const bytes = static_cast<unsigned char*>(out);
    std::uint32_t done = 0;
    while (done < count) {
        const std::uint32_t left = count - done;
        if (m_served == m_pieceLength && !m_pendingSkip && left >= PIECE) {
            const std::uint32_t wanted = std::min(left - left % PIECE, longestRun);
            const std::int64_t got = readFully(m_stored, bytes + done, wanted);
            if (got <= 0) break;
            // The last piece of a damaged member may not be a whole number of blocks; those before it are.
            const auto run = static_cast<std::uint32_t>(got);
            const std::uint32_t rest = run % PIECE;
            if (!decipher(bytes + done, run - rest)) break;
            done += run - rest;
            if (!decipher(bytes + done, rest)) break;
            done += rest;
            if (run < wanted) break;
        } else {
            const std::uint32_t taken = takeFromPiece(bytes + done, left);
            if (!taken) break;
            done += taken;
        }
    }
    return done;
}

int StreamDecoder159::sinatraCall(const TamselKey& key, const unsigned char* in, unsigned char* out,
                                  std::uint32_t count) {
    return QV_MD159_decrypt_ex(key.context, in, out, count);
}

int StreamDecoder144::sinatraCall(const TamselKey& key, const unsigned char* in, unsigned char* out,
                                  std::uint32_t count) {
    return QV_MD144_decrypt_ex(key.context, in, out, count);
}

}  // namespace tamselBase::Data::QV159
