// Text functions that all of pack's formats share. They read and write lines, words, lists, numbers and
// sizes.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace pack {

struct Size {
    int width = 0, height = 0;  // pixels
    bool operator==(const Size&) const = default;
};

// In all text formats, a line break inside a text is written as these two characters.
inline constexpr std::string_view kLineBreak = "\\n";

inline bool isBlank(char character) {
    return character == ' ' || character == '\t' || character == '\r';
}
std::string_view trimmed(std::string_view text);
std::string replaced(std::string text, std::string_view what, std::string_view with);
// Splits the text at the separators and trims the pieces. An empty text has no pieces.
std::vector<std::string> split(std::string_view text, char separator);
// Splits a line into words at blanks, but not inside braces or double quotes. Removes the quotes. Ignores
// comments, which start with a # between blanks.
std::vector<std::string> splitWords(std::string_view line);
// `charactersOf` splits a UTF-8 text into its characters. `codePointOf` returns the code point of one
// character.
std::vector<std::string> charactersOf(std::string_view text);
char32_t codePointOf(std::string_view character);
// Expands a list such as "a,b,1..3" into its items. Leading zeros are kept, as in "08..10". A range is empty
// if its end is lower than its start.
std::vector<std::string> itemsOf(std::string_view list);

// True if `name` matches the pattern, which may contain the wildcards * and ?.
bool fits(const std::string& name, const std::string& pattern);

std::optional<double> toNumber(std::string_view word);
// Returns the number, rounded to four decimals.
std::string toText(double number);
// Sizes are written as "64x32".
std::optional<Size> toSize(std::string_view word);
std::string toText(Size size);

}  // namespace pack
