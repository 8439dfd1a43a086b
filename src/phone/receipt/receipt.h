// What the store gives for a payment. The game sends no signature along, so the receipt carries its own seal:
// an HMAC of product and token, under a key that the store shares with the platform.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace phone {

struct Receipt {
    std::string productId;
    std::string token;

    // Hexadecimal digits.
    std::string seal(std::string_view key) const;
    // A JSON object of "productId", "purchaseToken" and "seal".
    std::string write(std::string_view key) const;
    // Nothing for a text that was made up or altered.
    static std::optional<Receipt> read(std::string_view text, std::string_view key);
};

}  // namespace phone
