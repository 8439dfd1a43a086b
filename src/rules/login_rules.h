// Rules for user names and passwords on the publisher's platform. The game checks them before it sends a
// form, and the platform checks them again at registration. Lengths are in bytes.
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
