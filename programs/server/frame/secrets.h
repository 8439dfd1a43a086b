// Functions that create, hash and encrypt secrets. Passwords and session keys are never stored in plain text.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace server {

// Returns random letters and digits, but none that look alike, such as 0 and O.
std::string randomText(std::size_t length);
// Returns a random number from `minimum` to `maximum`, inclusive.
std::int64_t randomNumber(std::int64_t minimum, std::int64_t maximum);
// Seeds `randomNumber`, so that a test gets the same numbers in every run. Doesn't affect `randomText`, whose
// results must stay secret.
void seedRandomNumbers(std::uint64_t seed);

// Returns the digest of a random secret as 64 hexadecimal digits. Don't use this for passwords that people
// choose: the digest is fast to calculate, so an attacker could try many passwords.
std::string digestOf(std::string_view secret);

// Returns a salted hash that is deliberately slow to calculate.
std::string hashPassword(std::string_view password);
// Checks a password against the result of `hashPassword` or, for a random password, of `digestOf`. Takes
// equally long for every wrong password, even if the hash is empty.
bool passwordMatchesHash(std::string_view password, std::string_view hash);

std::string base64Of(std::string_view bytes);

// Derives an envelope key from a secret.
std::string envelopeKeyFrom(std::string_view secret);
std::string sealed(std::string_view text, std::string_view key);
// Decrypts an envelope. Returns std::nullopt if the bytes aren't an envelope or the key is wrong.
std::optional<std::string> opened(std::string_view envelope, std::string_view key);

}  // namespace server
