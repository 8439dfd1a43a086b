#include "client/second_http/utility_for_dorvel.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "client/base/format_text.h"
#include "client/base/json.h"
#include "engine/base/services.h"
#include "engine/scene/director.h"
#include "engine/scene/node.h"
#include "framework/core/platform/log.h"
#include "framework/core/platform/result.h"
#include "framework/core/storage/storage.h"
#include "framework/core/util/time_helper.h"

using namespace tamselBase;

namespace {

// Truncates towards zero and clamps the result to the range of int. Returns 0 for NaN.
int truncated(double number) {
    using Limits = std::numeric_limits<int>;
    return std::isnan(number) ? 0
                              : static_cast<int>(std::clamp<double>(number, Limits::min(), Limits::max()));
}

// Returns the number of leading 1 bits in a UTF-8 byte: 0 for ASCII, 1 for a continuation byte, otherwise the
// length of the character in bytes.
int leadingOnes(char byte) {
    return std::countl_one(static_cast<unsigned char>(byte));
}

float weighCharacters(const char* characters, float asciiWeight) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    const std::string_view text = characters ? characters : "";
    float weight = 0;
    for (std::size_t at = text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0; at < text.size();) {
        const int length = leadingOnes(text[at]);
        weight += length == 0 ? asciiWeight : 1;
        at += std::max(length, 1);
    }
    return weight;
}

}  // namespace

// ---- Time

int UtilityForDorvel::getCurrentSecond() {
    return static_cast<int>(util::QVTimeHelper::getMilliTime() / 1000);
}

double UtilityForDorvel::getCurrentMillisecond() {
    return static_cast<double>(util::QVTimeHelper::getMilliTime());
}

std::string UtilityForDorvel::secondToTimeStr(std::time_t time, const char* format) {
    std::tm fields{};
    if (!localtime_r(&time, &fields)) {
        engine::log("localtime");
        return "";
    }
    std::array<char, 200> text;
    const std::size_t length = std::strftime(text.data(), text.size(), format, &fields);
    if (length == 0) engine::log("strftime returned 0");
    return {text.data(), length};
}

std::string UtilityForDorvel::secondToTimeStr(std::time_t time, StringResource format) {
    return secondToTimeStr(time, format.text);
}

std::time_t UtilityForDorvel::timeStrToSecond(const std::string& text, const char* format) {
    std::tm fields{};
    const char* const rest = strptime(text.c_str(), format, &fields);
    if (!rest || *rest) return 0;
    fields.tm_isdst = 0;
    return std::mktime(&fields);
}

// ---- Numbers

double UtilityForDorvel::stringToDouble(const std::string& text) {
    return std::strtod(text.c_str(), nullptr);
}

int UtilityForDorvel::stringToInteger(const std::string& text) {
    return truncated(stringToDouble(text));
}

std::string UtilityForDorvel::integerToZenkakuString(unsigned value) {
    using namespace zjresource::common;
    static constexpr std::array kDigits{NO_0, NO_1, NO_2, NO_3, NO_4, NO_5, NO_6, NO_7, NO_8, NO_9};
    std::string text;
    for (const char digit : std::to_string(value)) text += kDigits[digit - '0'].text;
    return text;
}

std::string UtilityForDorvel::delimit(std::string digits) {
    constexpr std::size_t kGroup = 3;
    for (std::size_t end = digits.size(); end > kGroup;) digits.insert(end -= kGroup, 1, ',');
    return digits;
}

void UtilityForDorvel::json2vector(const std::string& text, std::vector<int>& out) {
    const JSON::Document numbers = JSON::parse(text);
    for (const JSON::Value number : JSON::elements(numbers)) out.push_back(truncated(JSON::asDouble(number)));
}

std::string UtilityForDorvel::stringWithNumberFormat(StringResource format, int value) {
    return formatText(format.text, value);
}

std::string UtilityForDorvel::stringWithStringFormat(StringResource format, int value) {
    return stringWithStringFormat(format, integerToString(value));
}

std::string UtilityForDorvel::stringWithStringFormat(StringResource format, const std::string& text) {
    return formatText(format.text, text.c_str());
}

std::string UtilityForDorvel::zenkakuStringWithFormat(StringResource format, unsigned value) {
    return stringWithStringFormat(format, integerToZenkakuString(value));
}

// ---- Files

bool UtilityForDorvel::isExistFile(const char* path) {
    constexpr ModuleLog logError{"UtilityForDorvel::isExistFile", 6};
    if (path && *path) return succeeded(QVStorage::exists(path, STORAGE_IN_PLACE));
    logError("argument fname is empty.");
    return false;
}

std::string UtilityForDorvel::getFileContents(const std::string& path) {
    util::VariableBuffer* read = nullptr;
    if (failed(QVStorage::readToBuffer(path.c_str(), STORAGE_IN_PLACE, &read))) {
        engine::log("[ERROR] Failed to open file(%s), in UtilityForDorvel::getFileContents.", path.c_str());
        return "";
    }
    const std::unique_ptr<util::VariableBuffer> bytes(read);
    return std::string(bytes->text().substr(0, bytes->text().find('\0')));
}

bool UtilityForDorvel::isValidCharForFileName(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_';
}

// ---- Texts

std::vector<std::string> UtilityForDorvel::SpritString(std::string_view text, std::string_view delimiter) {
    std::vector<std::string> pieces;
    for (std::size_t end; !delimiter.empty() && (end = text.find(delimiter)) != text.npos;) {
        pieces.emplace_back(text.substr(0, end));
        text.remove_prefix(end + delimiter.size());
    }
    pieces.emplace_back(text);
    return pieces;
}

std::string UtilityForDorvel::TrimString(std::string_view text, std::string_view characters) {
    const std::size_t first = text.find_first_not_of(characters);
    if (first == text.npos) return std::string(text);
    return std::string(text.substr(first, text.find_last_not_of(characters) + 1 - first));
}

int UtilityForDorvel::CountString(std::string& text, std::size_t start, std::string_view separator) {
    if (separator.empty()) return 0;
    int count = 0;
    for (std::size_t found; (found = text.find(separator, start)) != text.npos;) {
        if (found == start)
            text.erase(found, 1);
        else
            ++count;
        start = found + separator.size();
    }
    return text.ends_with(separator) ? count - 1 : count;
}

int UtilityForDorvel::getUTF8StrLen(const char* text) {
    return static_cast<int>(weighCharacters(text, 1));
}

float UtilityForDorvel::getUTF8StrLenSingleByte(const char* text) {
    return weighCharacters(text, 0.5f);
}

int UtilityForDorvel::getByteInUTF8Char(const char* character) {
    constexpr int kMaxCharacterLength = 5;
    const int length = leadingOnes(*character);
    if (length == 0 || length > kMaxCharacterLength) return 1;
    if (length == 1) return kInsideCharacter;
    for (int i = 1; i < length; ++i)
        if (leadingOnes(character[i]) != 1) return kBrokenCharacter;
    return length;
}

std::string UtilityForDorvel::UTF8Left(const std::string& text, int count) {
    std::size_t end = 0;
    for (; count > 0 && end < text.size(); --count) end += std::max(getByteInUTF8Char(&text[end]), 1);
    return text.substr(0, end);
}

// ---- The screen

engine::Point UtilityForDorvel::getWindowCenter() {
    const engine::Size window = engine::Director::shared().getWinSize();
    return {window.width / 2, window.height / 2};
}

bool UtilityForDorvel::isIOS() {
    constexpr int kTelephone = 4, kTablet = 5;
    return engine::getTargetPlatform() == kTelephone || engine::getTargetPlatform() == kTablet;
}

void UtilityForDorvel::setOpacityRecursive(engine::Node* node, unsigned char opacity) {
    if (!node) return;
    for (const engine::Ref<engine::Node>& child : node->getChildren()) {
        if (auto* const tinted = dynamic_cast<engine::Tinted*>(child.get())) tinted->setOpacity(opacity);
        setOpacityRecursive(child.get(), opacity);
    }
}
