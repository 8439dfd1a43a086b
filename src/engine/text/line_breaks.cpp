#include "engine/text/line_breaks.h"

#include <unicode/ubrk.h>
#include <unicode/utf16.h>

#include <string>

namespace engine {

std::vector<bool> findLineBreaks(std::u32string_view characters) {
    std::vector<bool> breaks(characters.size(), false);
    std::u16string text(characters.size() * U16_MAX_LENGTH, 0);
    std::vector<std::size_t> characterAt;  // maps each UTF-16 unit to the index of its character
    std::size_t length = 0;
    for (std::size_t i = 0; i < characters.size(); ++i) {
        U16_APPEND_UNSAFE(text, length, characters[i]);
        characterAt.resize(length, i);
    }
    text.resize(length);

    // Opened only once, because loading its dictionary is slow.
    static UBreakIterator* const iterator = [] {
        UErrorCode error = U_ZERO_ERROR;
        return ubrk_open(UBRK_LINE, "th", nullptr, 0, &error);
    }();
    UErrorCode error = U_ZERO_ERROR;
    if (iterator) ubrk_setText(iterator, text.data(), int(text.size()), &error);
    if (!iterator || U_FAILURE(error)) {
        for (std::size_t i = 1; i < characters.size(); ++i)
            breaks[i] = characters[i - 1] == U' ' && characters[i] != U' ';
        return breaks;
    }
    for (int at = ubrk_first(iterator); at != UBRK_DONE; at = ubrk_next(iterator))
        if (at > 0 && std::size_t(at) < text.size()) breaks[characterAt[std::size_t(at)]] = true;
    return breaks;
}

bool maySplitWordBefore(std::u32string_view characters, std::size_t index) {
    if (index == 0 || index >= characters.size()) return false;
    const char32_t before = characters[index - 1], after = characters[index];
    const bool leadingVowel = before >= 0x0E40 && before <= 0x0E44;
    const bool followingVowel = after == 0x0E2F || after == 0x0E30 || after == 0x0E32 || after == 0x0E33 ||
                                after == 0x0E45 || after == 0x0E46;
    return !leadingVowel && !followingVowel;
}

}  // namespace engine
