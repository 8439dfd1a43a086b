// What nobody may guess, and how it is kept: the state holds no password and no session key in the clear.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace server {

// Letters and digits, without those that are mistaken for each other.
std::string randomText(std::size_t length);
// Both ends included.
std::int64_t randomNumber(std::int64_t minimum, std::int64_t maximum);
// For a test that must repeat its draws and user codes: the numbers follow this seed. Texts stay secret.
void seedRandomNumbers(std::uint64_t seed);

// 64 hexadecimal digits by which a random secret is recognised. Too quick for what a person has chosen.
std::string digestOf(std::string_view secret);

// Salted and slow.
std::string hashPassword(std::string_view password);
// The hash is hashPassword's, or the digest of a random one. Every refusal is equally slow, also an empty
// hash's.
bool passwordMatchesHash(std::string_view password, std::string_view hash);

std::string base64Of(std::string_view bytes);

// A key for envelopes that nobody can make who does not know the secret.
std::string envelopeKeyFrom(std::string_view secret);
std::string sealed(std::string_view text, std::string_view key);
// Nothing for bytes that are no envelope, or one under another key.
std::optional<std::string> opened(std::string_view envelope, std::string_view key);

}  // namespace server
