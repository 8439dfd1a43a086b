#include "engine/text/line_breaks.h"

#include <unicode/ubrk.h>

#include <string>

namespace engine {

std::vector<bool> findLineBreaks(std::u32string_view signs) {
    std::vector<bool> breaks(signs.size(), false);
    std::u16string text;
    std::vector<std::size_t> signAt;  // index of the sign that begins at each unit
    text.reserve(signs.size());
    for (std::size_t i = 0; i < signs.size(); ++i) {
        const char32_t sign = signs[i];
        if (sign >= 0x10000) {
            text += char16_t(0xD800 + ((sign - 0x10000) >> 10));
            text += char16_t(0xDC00 + ((sign - 0x10000) & 0x3FF));
            signAt.push_back(i);
        } else {
            text += char16_t(sign);
        }
        signAt.push_back(i);
    }

    // Opened once: the dictionary behind it takes a while to load.
    static UBreakIterator* const iterator = [] {
        UErrorCode error = U_ZERO_ERROR;
        return ubrk_open(UBRK_LINE, "th", nullptr, 0, &error);
    }();
    UErrorCode error = U_ZERO_ERROR;
    if (iterator) ubrk_setText(iterator, text.data(), int(text.size()), &error);
    if (!iterator || U_FAILURE(error)) {
        for (std::size_t i = 1; i < signs.size(); ++i) breaks[i] = signs[i - 1] == U' ' && signs[i] != U' ';
        return breaks;
    }
    for (int at = ubrk_first(iterator); at != UBRK_DONE; at = ubrk_next(iterator))
        if (at > 0 && std::size_t(at) < text.size()) breaks[signAt[std::size_t(at)]] = true;
    return breaks;
}

bool mayTearBefore(std::u32string_view signs, std::size_t index) {
    if (index == 0 || index >= signs.size()) return false;
    const char32_t before = signs[index - 1], after = signs[index];
    const bool leadingVowel = before >= 0x0E40 && before <= 0x0E44;
    const bool followingVowel = after == 0x0E2F || after == 0x0E30 || after == 0x0E32 || after == 0x0E33 ||
                                after == 0x0E45 || after == 0x0E46;
    return !leadingVowel && !followingVowel;
}

}  // namespace engine
