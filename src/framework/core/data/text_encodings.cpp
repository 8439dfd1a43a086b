#include "framework/core/data/text_encodings.h"

#include <algorithm>
#include <cstdint>
#include <memory>

namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789.,";
constexpr char kPadding = '_';  // base64 uses "=" instead

// Characters outside the alphabet count as 0.
std::uint32_t valueOf(char character) {
    if (character >= 'A' && character <= 'Z') return character - 'A';
    if (character >= 'a' && character <= 'z') return character - 'a' + 26;
    if (character >= '0' && character <= '9') return character - '0' + 52;
    if (character == '.' || character == '+') return 62;
    if (character == ',' || character == '/') return 63;
    return 0;
}

bool isPadding(char character) {
    return character == kPadding || character == '=';
}

bool isSkipped(char character) {
    return character == ' ' || character == '\n' || character == '\r' || character == '\0' ||
           isPadding(character);
}

}  // namespace

tagQV_RB64_CTX_T* QV_rb64_encode(const void* data, int length) {
    auto result = std::make_unique<tagQV_RB64_CTX_T>();
    if (!data || length <= 0) return result.release();
    const auto bytes = static_cast<const std::uint8_t*>(data);
    std::string& text = result->data;
    text.reserve((static_cast<std::size_t>(length) + 2) / 3 * 4);
    for (int at = 0; at < length; at += 3) {
        const int count = std::min(3, length - at);
        std::uint32_t group = bytes[at] << 16;
        if (count > 1) group |= bytes[at + 1] << 8;
        if (count > 2) group |= bytes[at + 2];
        for (int i = 0; i < 4; ++i) text += i <= count ? kAlphabet[group >> (18 - 6 * i) & 63] : kPadding;
    }
    result->length = static_cast<int>(text.size());
    return result.release();
}

tagQV_RB64_CTX_T* QV_rb64_decode(const char* text, int length) {
    auto result = std::make_unique<tagQV_RB64_CTX_T>();
    if (!text || length <= 0) return result.release();
    std::string& bytes = result->data;
    bytes.reserve(static_cast<std::size_t>(length) / 4 * 3);
    const char* const end = text + length;
    while (end - text > 3) {
        if (isSkipped(*text)) {
            ++text;
            continue;
        }
        if (isPadding(text[1])) {
            text += 2;
            continue;
        }
        const std::uint32_t group =
            valueOf(text[0]) << 18 | valueOf(text[1]) << 12 | valueOf(text[2]) << 6 | valueOf(text[3]);
        const int count = isPadding(text[2]) ? 1 : isPadding(text[3]) ? 2 : 3;
        for (int i = 0; i < count; ++i) bytes += static_cast<char>(group >> (16 - 8 * i));
        text += 4;
    }
    result->length = static_cast<int>(bytes.size());
    return result.release();
}

const char* QV_rb64_get(const tagQV_RB64_CTX_T* result) {
    return result ? result->data.c_str() : nullptr;
}

int QV_rb64_length(const tagQV_RB64_CTX_T* result) {
    return result ? result->length : -1;
}

void QV_rb64_free(tagQV_RB64_CTX_T** result) {
    if (!result) return;
    delete *result;
    *result = nullptr;
}

namespace tamselBase::Data {

std::string QVURLEncode::char2hex(unsigned char byte) {
    constexpr std::string_view kDigits = "0123456789abcdef";
    return {kDigits[byte >> 4], kDigits[byte & 15]};
}

std::string QVURLEncode::encode(std::string_view text) {
    std::string encoded;
    for (const char character : text) {
        const bool isLetter =
            (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
        const bool isDigit = character >= '0' && character <= '9';
        if (isLetter || isDigit || std::string_view("~!*()'").find(character) != std::string_view::npos)
            encoded += character;
        else
            encoded += '%' + char2hex(static_cast<unsigned char>(character));
    }
    return encoded;
}

}  // namespace tamselBase::Data
