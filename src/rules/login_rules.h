// What the publisher's platform takes as the name and the password of an account. The game's forms check it
// before they send, and the platform when it registers. Lengths count bytes.
#pragma once

#include <string_view>

namespace rules {

inline constexpr int kMinUsernameLength = 6, kMinPasswordLength = 8, kMaxCredentialLength = 20;

inline bool isUsername(std::string_view text) {
    constexpr std::string_view kAllowed =
        "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.@";
    return text.size() >= kMinUsernameLength && text.size() <= kMaxCredentialLength &&
           text.find_first_not_of(kAllowed) == text.npos;
}

inline bool isPassword(std::string_view text) {
    return text.size() >= kMinPasswordLength && text.size() <= kMaxCredentialLength &&
           text.find_first_of("\r\n") == text.npos;
}

}  // namespace rules
