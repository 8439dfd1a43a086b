// Text encodings. rb64 is a variant of base64 that is safe in file names, URLs and database fields.
// QVURLEncode percent-encodes strings for URLs.
#pragma once

#include <string>
#include <string_view>

// Encoded text or decoded bytes, null-terminated. The length is -1 if the input was null or empty.
struct tagQV_RB64_CTX_T {
    std::string data;
    int length = -1;
};

// Free the result with QV_rb64_free.
tagQV_RB64_CTX_T* QV_rb64_encode(const void* data, int length);
// Accepts rb64 and standard base64.
tagQV_RB64_CTX_T* QV_rb64_decode(const char* text, int length);
const char* QV_rb64_get(const tagQV_RB64_CTX_T* result);
int QV_rb64_length(const tagQV_RB64_CTX_T* result);
void QV_rb64_free(tagQV_RB64_CTX_T** result);

namespace tamselBase::Data {

class QVURLEncode {
public:
    static std::string encode(std::string_view text);
    static std::string char2hex(unsigned char byte);
};

}  // namespace tamselBase::Data
