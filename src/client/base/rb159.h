// Bytes as printable enciphered text, and back: the 16-byte block cipher, written in rb64. Rows of the local
// database and the "data" of enciphered bodies are such texts. A wrong key goes unnoticed here.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/core/data/md159.h"

namespace tamselBase::Data {

class RB159 {
public:
    // Nothing when the key has no context, or the text is no rb64.
    using ResultSet = std::optional<std::string>;

    // The caller keeps the key alive.
    explicit RB159(const QV159::TamselKey& key) : key_(key) {}

    // 1 to 16 zero bytes fill the last block.
    ResultSet encode(std::string_view bytes) const;
    // Whole blocks, the filling included.
    ResultSet decode(std::string_view text) const;
    // Up to the first zero byte.
    ResultSet decodeText(std::string_view text) const;

private:
    const QV159::TamselKey& key_;
};

}  // namespace tamselBase::Data
