// The words of one order, read from left to right. A word with blanks in it stands in double quotes, where
// \" is a quote, \\ a backslash and \n a line end.
#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/geometry.h"

namespace game {

// All of the text, or nothing.
template <class T>
std::optional<T> readNumber(std::string_view text) {
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value))
        return std::nullopt;
    return value;
}

class Words {
public:
    // Thrown where a word is missing, left over or makes no sense.
    struct BadCommand {};

    // The line must outlive its reading.
    explicit Words(std::string_view line) : rest_(line) { skipBlanks(); }

    bool isEmpty() const { return rest_.empty(); }
    std::string word();
    // Takes the next word if it is this one, without quotes.
    bool consume(std::string_view word);
    template <class T = float>
    T number() {
        if (const auto value = readNumber<T>(word())) return *value;
        throw BadCommand();
    }
    // The last word of an order, if there is one.
    template <class T>
    T lastNumberOr(T fallback) {
        const T value = isEmpty() ? fallback : number<T>();
        end();
        return value;
    }
    engine::Point point() { return {number(), number()}; }
    // "on" or "off".
    bool readSwitch();
    // All that is left: one quoted word, or else as it stands.
    std::string rest();
    void end() const;

    static std::string quoted(std::string_view text);

private:
    void skipBlanks();

    std::string_view rest_;
};

}  // namespace game
