#include "client/base/rb159.h"

#include <algorithm>
#include <cctype>

#include "framework/core/data/text_encodings.h"

namespace tamselBase::Data {

namespace {

constexpr std::size_t kBlockSize = 16;

// The framework's decoder accepts any text, so check the characters first. Whitespace and plain base64
// characters are allowed, too, because the decoder can handle them.
bool isRb64(std::string_view text) {
    return std::ranges::all_of(text, [](unsigned char c) {
        return std::isalnum(c) || std::isspace(c) ||
               std::string_view(".,_+/=").find(c) != std::string_view::npos;
    });
}

RB159::ResultSet toResult(tagQV_RB64_CTX_T* converted) {
    RB159::ResultSet result;
    if (QV_rb64_length(converted) > 0) result.emplace(QV_rb64_get(converted), QV_rb64_length(converted));
    QV_rb64_free(&converted);
    return result;
}

bool cipherInPlace(decltype(QV_MD159_encrypt_ex)& cipher, const QV159::TamselKey& key, std::string& blocks) {
    const auto size = static_cast<std::uint32_t>(blocks.size());
    return key.context &&
           cipher(key.context, blocks.data(), blocks.data(), size) == static_cast<int>(size / kBlockSize);
}

}  // namespace

RB159::ResultSet RB159::encode(std::string_view bytes) const {
    std::string blocks(bytes);
    blocks.resize((bytes.size() / kBlockSize + 1) * kBlockSize);
    if (!cipherInPlace(QV_MD159_encrypt_ex, key_, blocks)) return std::nullopt;
    return toResult(QV_rb64_encode(blocks.data(), static_cast<int>(blocks.size())));
}

RB159::ResultSet RB159::decode(std::string_view text) const {
    if (!isRb64(text)) return std::nullopt;
    ResultSet blocks = toResult(QV_rb64_decode(text.data(), static_cast<int>(text.size())));
    if (!blocks) return std::nullopt;
    blocks->resize((blocks->size() + kBlockSize - 1) / kBlockSize * kBlockSize);
    if (!cipherInPlace(QV_MD159_decrypt_ex, key_, *blocks)) return std::nullopt;
    return blocks;
}

RB159::ResultSet RB159::decodeText(std::string_view text) const {
    ResultSet plain = decode(text);
    if (plain) plain->resize(std::min(plain->find('\0'), plain->size()));
    return plain;
}

}  // namespace tamselBase::Data
