// UTF-8 and Base64 for what the engine reads: texts, property lists, particle files.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// One sign; a number that is no sign is left out.
void appendUtf8(std::string& text, char32_t sign);

// The bytes; line breaks and padding are passed over.
std::string decodeBase64(std::string_view text);

}  // namespace engine
