// Rules for user names and passwords on the publisher's platform. The game checks them before it sends a
// form, and the platform checks them again at registration. Lengths are in bytes.
//
// The login form checks them, too. So if a rule has to become stricter, only apply the new rule to the
// registration. Otherwise, players with an older name or password could no longer log in.
//
// Texts 1106 to 1115 in content/texts/ui.inc mention the lengths.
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
