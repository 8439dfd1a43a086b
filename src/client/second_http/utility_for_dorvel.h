// The helpers that came with the second HTTP stack: times, numbers, files and UTF-8 texts. The resource
// controller uses their clock, and reads its list with them.
#pragma once

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

namespace engine {
class Node;
}

namespace zjresource {

// A constant text; the formatting helpers take it as a printf format.
struct StringResource {
    const char* text;
};

namespace common {
inline constexpr StringResource NO_0{"０"}, NO_1{"１"}, NO_2{"２"}, NO_3{"３"}, NO_4{"４"};
inline constexpr StringResource NO_5{"５"}, NO_6{"６"}, NO_7{"７"}, NO_8{"８"}, NO_9{"９"};
inline constexpr StringResource SHORT_DATE_FORMAT{"%-m/%-d(%H:%M)"};
}  // namespace common

}  // namespace zjresource

class UtilityForDorvel {
public:
    using StringResource = zjresource::StringResource;

    UtilityForDorvel() = delete;

    // ---- Time: the device's clock, and local time in the formats of strftime.
    static int getCurrentSecond();
    static double getCurrentMillisecond();
    // Empty when it takes more than 199 bytes.
    static std::string secondToTimeStr(std::time_t time, const char* format);
    static std::string secondToTimeStr(std::time_t time, StringResource format);
    // 0 unless the format takes the whole text.
    static std::time_t timeStrToSecond(const std::string& text, const char* format);

    // ---- Numbers
    static double stringToDouble(const std::string& text);
    static int stringToInteger(const std::string& text);
    static std::string integerToString(int value) { return std::to_string(value); }
    static std::string bigintToString(std::int64_t value) { return std::to_string(value); }
    static std::string ulongToString(unsigned long value) { return std::to_string(value); }
    // In full-width digits.
    static std::string integerToZenkakuString(unsigned value);
    // "1234567" gives "1,234,567".
    static std::string delimit(std::string digits);
    // Appends the numbers of a JSON array.
    static void json2vector(const std::string& text, std::vector<int>& out);

    static std::string stringWithNumberFormat(StringResource format, int value);
    static std::string stringWithStringFormat(StringResource format, int value);
    static std::string stringWithStringFormat(StringResource format, const std::string& text);
    static std::string zenkakuStringWithFormat(StringResource format, unsigned value);

    // ---- Files, by the names of the storage
    static bool isExistFile(const char* path);
    // Up to the first zero byte.
    static std::string getFileContents(const std::string& path);
    static bool isValidCharForFileName(char c);

    // ---- Texts
    // What follows the last delimiter is a piece, even when it is empty.
    static std::vector<std::string> SpritString(std::string_view text, std::string_view delimiter);
    // A text of nothing but these characters stays whole.
    static std::string TrimString(std::string_view text, std::string_view characters);
    // Of the separators from `start` on, without one at the very end. A separator that directly follows the
    // start or another one loses its first byte and does not count.
    static int CountString(std::string& text, std::size_t start, std::string_view separator);

    // In characters, without a byte-order mark. The second counts ASCII as halves.
    static int getUTF8StrLen(const char* text);
    static float getUTF8StrLenSingleByte(const char* text);
    static constexpr int kInsideCharacter = -2, kBrokenCharacter = -3;
    // The length of the character that begins here, or one of the two above.
    static int getByteInUTF8Char(const char* character);
    static std::string UTF8Left(const std::string& text, int count);

    // ---- The screen
    static engine::Point getWindowCenter();
    static engine::Point getGameWindowCenter() { return {160, 240}; }
    static engine::Rect getWebviewSize(float x, float y, float width, float height) {
        return {x, y, width, height};
    }
    static bool isIOS();
    static bool isAndroid() { return !isIOS(); }
    // Of all below the node, not its own.
    static void setOpacityRecursive(engine::Node* node, unsigned char opacity);
};
