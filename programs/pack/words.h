// What all of pack's text forms are made of: lines, words, lists, numbers, sizes.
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

// How all text forms write the end of a line within a text.
inline constexpr std::string_view kLineBreak = "\\n";

inline bool isBlank(char character) {
    return character == ' ' || character == '\t' || character == '\r';
}
std::string_view trimmed(std::string_view text);
std::string replaced(std::string text, std::string_view what, std::string_view with);
// The pieces between the separators, trimmed; none of an empty text.
std::vector<std::string> split(std::string_view text, char separator);
// Blanks part words, except within double quotes (which are dropped) and braces. A lone # ends the line.
std::vector<std::string> splitWords(std::string_view line);
// Each with all of its UTF-8 bytes.
std::vector<std::string> charactersOf(std::string_view text);
char32_t codePointOf(std::string_view character);
// "a,b,c", or "1..3" (empty when it ends before it begins; "08..10" keeps its zeros), or a list of such
// ranges.
std::vector<std::string> itemsOf(std::string_view list);

// `pattern`: with * and ? as in the shell.
bool fits(const std::string& name, const std::string& pattern);

std::optional<double> toNumber(std::string_view word);
// With at most four decimals.
std::string toText(double number);
// "64x32"
std::optional<Size> toSize(std::string_view word);
std::string toText(Size size);

}  // namespace pack
